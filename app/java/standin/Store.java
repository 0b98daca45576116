package standin;

import java.io.ByteArrayInputStream;
import java.io.ByteArrayOutputStream;
import java.io.DataInputStream;
import java.io.DataOutputStream;
import java.io.File;
import java.io.IOException;
import java.io.OutputStream;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.nio.file.StandardCopyOption;
import java.nio.file.StandardOpenOption;
import java.util.ArrayList;
import java.util.HashMap;
import java.util.List;
import java.util.Map;
import java.util.zip.CRC32;

/** Texts by key. They lie in a file of the folder "standin.folder"; without that setting, in memory only. */
public final class Store {
    private static final int MOST_OUTDATED_PAIRS = 2000;
    private static final List<Store> all = new ArrayList<>();
    private static final String CHECKSUM_KEY = "\0checksum";
    private static final String FOLDER = System.getProperty("standin.folder", "");
    private static final boolean HAS_RUN_BEFORE = holdsStores(FOLDER);
    private static final StringBuffer damage = new StringBuffer();

    private final Path file;
    private final Map<String, String> values = new HashMap<>();
    private int pairsInFile;
    private boolean isFileWhole; // It exists and ends with a complete pair.
    private OutputStream end; // of that file, open for more; null until the first change

    public Store(String name) {
        file = FOLDER.isEmpty() ? null : Path.of(FOLDER, name + ".store");
        if (file != null && (HAS_RUN_BEFORE || Files.exists(file)))
            load();
        if (!isFileWhole)
            save();
        synchronized (all) {
            all.add(this);
        }
    }

    /** For the host's log: what was wrong with the files of the stores that are open, or nothing. */
    public static String getDamage() {
        return damage.toString().trim();
    }

    private static boolean holdsStores(String folder) {
        String[] names = new File(folder).list();
        for (int i = 0; names != null && i < names.length; ++i) {
            if (names[i].endsWith(".store"))
                return true;
        }
        return false;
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
        if (value.equals(values.put(key, value)))
            return;
        if (isFileWhole && pairsInFile < values.size() + MOST_OUTDATED_PAIRS)
            append(key, value);
        else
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
    // A change is appended, and the last pair of a key counts. The game keeps several keys for each level, so writing the
    // whole file for every change would make the end of a level slower and slower. Every write ends with a pair that
    // holds its checksum. Of a damaged file, all that can be read is kept.

    private void load() {
        try {
            byte[] bytes = Files.readAllBytes(file);
            DataInputStream input = new DataInputStream(new ByteArrayInputStream(bytes));
            boolean isSound = bytes.length > 0;
            int checked = 0;
            while (input.available() > 0) {
                int start = bytes.length - input.available();
                String key = readText(input), value = readText(input);
                if (key.equals(CHECKSUM_KEY)) {
                    isSound &= value.equals(checksum(bytes, checked, start));
                    checked = bytes.length - input.available();
                } else {
                    values.put(key, value);
                    ++pairsInFile;
                }
            }
            if (!isSound || checked < bytes.length)
                throw new IOException("wrong checksum");
            isFileWhole = true;
        } catch (IOException problem) {
            damage.append(file).append(" is damaged or missing (").append(problem).append("). ");
        }
    }

    private void append(String key, String value) {
        try {
            if (end == null)
                end = Files.newOutputStream(file, StandardOpenOption.APPEND);
            end.write(bytesOf(Map.of(key, value)));
            ++pairsInFile;
        } catch (IOException problem) {
            save();
        }
    }

    private void save() {
        if (file == null)
            return;
        isFileWhole = false;
        Path beside = file.resolveSibling(file.getFileName() + ".unfinished");
        try {
            if (end != null)
                end.close();
            end = null;
            Files.write(beside, bytesOf(values));
            Files.move(beside, file, StandardCopyOption.ATOMIC_MOVE);
            pairsInFile = values.size();
            isFileWhole = true;
        } catch (IOException problem) {
            System.err.println("cannot write " + file + ": " + problem);
        }
    }

    private static byte[] bytesOf(Map<String, String> pairs) throws IOException {
        ByteArrayOutputStream bytes = new ByteArrayOutputStream();
        DataOutputStream output = new DataOutputStream(bytes);
        for (Map.Entry<String, String> pair : pairs.entrySet()) {
            writeText(output, pair.getKey());
            writeText(output, pair.getValue());
        }
        String checksum = checksum(bytes.toByteArray(), 0, bytes.size());
        writeText(output, CHECKSUM_KEY);
        writeText(output, checksum);
        return bytes.toByteArray();
    }

    private static String checksum(byte[] bytes, int from, int to) {
        CRC32 sum = new CRC32();
        sum.update(bytes, from, to - from);
        return Long.toHexString(sum.getValue());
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
