package standin;

import java.io.IOException;
import java.io.Reader;
import java.io.Writer;
import java.nio.file.Files;
import java.nio.file.Path;
import java.nio.file.StandardCopyOption;
import java.util.ArrayList;
import java.util.List;
import java.util.Properties;

/** Texts by key. They lie in a file of the folder "standin.folder"; without that setting, in memory only. */
public final class Store {
    private static final List<Store> all = new ArrayList<>();

    private final Path file;
    private final Properties values = new Properties();

    public Store(String name) {
        String folder = System.getProperty("standin.folder", "");
        file = folder.isEmpty() ? null : Path.of(folder, name + ".properties");
        if (file != null && Files.exists(file)) {
            try (Reader reader = Files.newBufferedReader(file)) {
                values.load(reader);
            } catch (IOException | IllegalArgumentException problem) {
                System.err.println("cannot read " + file + ": " + problem);
            }
        }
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
        return values.getProperty(key);
    }

    public synchronized void set(String key, String value) {
        if (!value.equals(values.setProperty(key, value)))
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

    private void save() {
        if (file == null)
            return;
        Path beside = file.resolveSibling(file.getFileName() + ".unfinished");
        try {
            try (Writer writer = Files.newBufferedWriter(beside)) {
                values.store(writer, null);
            }
            Files.move(beside, file, StandardCopyOption.REPLACE_EXISTING);
        } catch (IOException problem) {
            System.err.println("cannot write " + file + ": " + problem);
        }
    }
}
