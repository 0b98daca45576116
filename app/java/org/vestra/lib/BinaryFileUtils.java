package org.vestra.lib;

import java.io.IOException;
import java.io.RandomAccessFile;

/** Reads parts of files, packaged ones included. */
public final class BinaryFileUtils {
    private static final String PACKAGE = "assets/";

    /** The last two numbers of the file, lowest byte first. */
    public static int[] getLastTwoIntegers(String path) throws IOException {
        try (RandomAccessFile file = open(path)) {
            file.seek(file.length() - 8);
            return new int[] {Integer.reverseBytes(file.readInt()), Integer.reverseBytes(file.readInt())};
        }
    }

    /** Null when the bytes cannot be read. */
    public static byte[] loadData(String path, int offset, int length) {
        try (RandomAccessFile file = open(path)) {
            if (offset < 0 || length < 0 || offset + (long) length > file.length())
                return null;
            byte[] bytes = new byte[length];
            file.seek(offset);
            file.readFully(bytes);
            return bytes;
        } catch (IOException missing) {
            return null;
        }
    }

    private static RandomAccessFile open(String path) throws IOException {
        if (path.startsWith(PACKAGE))
            path = System.getProperty("standin.assets", "") + path.substring(PACKAGE.length());
        return new RandomAccessFile(path, "r");
    }
}
