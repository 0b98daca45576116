package standin;

import java.io.ByteArrayInputStream;
import java.io.ByteArrayOutputStream;
import java.io.DataInputStream;
import java.io.DataOutputStream;
import java.io.IOException;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.nio.file.StandardCopyOption;
import java.util.ArrayList;
import java.util.HashMap;
import java.util.List;
import java.util.Map;

/** Texts by key. They lie in a file of the folder "standin.folder"; without that setting, in memory only. */
public final class Store {
    private static final List<Store> all = new ArrayList<>();

    private final Path file;
    private final Map<String, String> values = new HashMap<>();

    public Store(String name) {
        String folder = System.getProperty("standin.folder", "");
        file = folder.isEmpty() ? null : Path.of(folder, name + ".store");
        if (file != null && Files.exists(file))
            load();
        synchronized (all) {
            all.add(this);
        }
    }

    static void clearAll() {
        synchronized (all) {
            for (Store store : all)
                store.clear();
        }
    }

    /** Null for a key that was never set. */
    public synchronized String get(String key) {
        return values.get(key);
    }

    public synchronized void set(String key, String value) {
        if (!value.equals(values.put(key, value)))
            save();
    }

    public synchronized void remove(String key) {
        if (values.remove(key) != null)
            save();
    }

    private synchronized void clear() {
        values.clear();
        save();
    }

    // --- The file: keys and values in turn, each behind its length -------------------------------------------------

    private void load() {
        try {
            DataInputStream input = new DataInputStream(new ByteArrayInputStream(Files.readAllBytes(file)));
            while (input.available() > 0)
                values.put(readText(input), readText(input));
        } catch (IOException problem) {
            System.err.println("cannot read " + file + ": " + problem);
        }
    }

    private void save() {
        if (file == null)
            return;
        Path beside = file.resolveSibling(file.getFileName() + ".unfinished");
        try {
            ByteArrayOutputStream bytes = new ByteArrayOutputStream();
            DataOutputStream output = new DataOutputStream(bytes);
            for (Map.Entry<String, String> entry : values.entrySet()) {
                writeText(output, entry.getKey());
                writeText(output, entry.getValue());
            }
            Files.write(beside, bytes.toByteArray());
            Files.move(beside, file, StandardCopyOption.REPLACE_EXISTING);
        } catch (IOException problem) {
            System.err.println("cannot write " + file + ": " + problem);
        }
    }

    private static String readText(DataInputStream input) throws IOException {
        int length = input.readInt();
        if (length < 0 || length > input.available())
            throw new IOException("damaged");
        return new String(input.readNBytes(length), StandardCharsets.UTF_8);
    }

    private static void writeText(DataOutputStream output, String text) throws IOException {
        byte[] bytes = text.getBytes(StandardCharsets.UTF_8);
        output.writeInt(bytes.length);
        output.write(bytes);
    }
}
