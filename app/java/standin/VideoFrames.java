package standin;

import java.io.BufferedInputStream;
import java.io.DataInputStream;
import java.io.IOException;
import java.nio.ByteBuffer;
import java.util.List;

/**
 * The pictures of a video, one after the other: a full plane of brightness, then two quarter planes of colour.
 *
 * "test:WIDTHxHEIGHT:SECONDS" gives made-up ones; anything else is read by the program ffmpeg.
 */
public abstract class VideoFrames {
    public static final int I420 = 4;

    public int width;
    public int height;
    public double duration; // seconds
    public double interval = 1 / 30.0; // between two pictures

    private static final String PACKAGED = "file:///android_asset/";

    /** From that second on. */
    public static VideoFrames open(String source, double start) throws IOException {
        if (source.startsWith("test:"))
            return new MadeUp(source, start);
        if (source.startsWith(PACKAGED))
            source = System.getProperty("standin.assets", "") + source.substring(PACKAGED.length());
        return new Decoded(source, start);
    }

    /** Null at the end. Valid until the next call. */
    public abstract ByteBuffer next() throws IOException;

    public void close() {}

    int size() {
        return width * height + 2 * (width / 2) * (height / 2);
    }

    /** Grey from black on the left to white on the right, ever lighter. */
    private static final class MadeUp extends VideoFrames {
        private final ByteBuffer picture;
        private double time;

        MadeUp(String source, double start) {
            String[] parts = source.split("[:x]");
            width = Integer.parseInt(parts[1]);
            height = Integer.parseInt(parts[2]);
            duration = Double.parseDouble(parts[3]);
            time = start;
            picture = ByteBuffer.allocateDirect(size());
            for (int i = width * height; i < size(); ++i)
                picture.put(i, (byte) 128);
        }

        @Override
        public ByteBuffer next() {
            if (time >= duration)
                return null;
            double light = (1 + time / duration) / 2;
            for (int i = 0; i < width * height; ++i)
                picture.put(i, (byte) (16 + 219 * light * (i % width) / Math.max(width - 1, 1)));
            time += interval;
            return picture;
        }
    }

    /** What ffmpeg writes: a line on the stream, then a line and the planes for each picture. */
    private static final class Decoded extends VideoFrames {
        private final Process decoder;
        private final DataInputStream stream;
        private final byte[] bytes;
        private final ByteBuffer picture;

        Decoded(String source, double start) throws IOException {
            duration = askDuration(source);
            decoder = run(List.of("ffmpeg", "-nostdin", "-v", "error", "-protocol_whitelist", "file",
                    "-ss", Double.toString(start), "-i", source, "-an", "-vf",
                    "scale=trunc(iw/2)*2:trunc(ih/2)*2:out_color_matrix=bt709:out_range=tv", "-pix_fmt", "yuv420p", "-f",
                    "yuv4mpegpipe", "-"));
            stream = new DataInputStream(new BufferedInputStream(decoder.getInputStream(), 1 << 16));
            for (String fact : readLine().split(" ")) {
                String value = fact.substring(Math.min(1, fact.length()));
                if (fact.startsWith("W"))
                    width = Integer.parseInt(value);
                else if (fact.startsWith("H"))
                    height = Integer.parseInt(value);
                else if (fact.startsWith("F"))
                    interval = Double.parseDouble(value.split(":")[1]) / Double.parseDouble(value.split(":")[0]);
            }
            if (width <= 0 || height <= 0) {
                close();
                throw new IOException("not a video");
            }
            bytes = new byte[size()];
            picture = ByteBuffer.allocateDirect(size());
        }

        @Override
        public ByteBuffer next() throws IOException {
            if (!readLine().startsWith("FRAME"))
                return null;
            stream.readFully(bytes);
            picture.put(0, bytes);
            return picture;
        }

        @Override
        public void close() {
            decoder.destroyForcibly();
        }

        private static double askDuration(String source) throws IOException {
            Process probe = run(List.of("ffprobe", "-v", "error", "-protocol_whitelist", "file",
                    "-show_entries", "format=duration", "-of", "csv=p=0", source));
            String text = new String(probe.getInputStream().readAllBytes()).trim();
            try {
                return Double.parseDouble(text);
            } catch (NumberFormatException endless) {
                return 0;
            }
        }

        private static Process run(List<String> command) throws IOException {
            return new ProcessBuilder(command).redirectError(ProcessBuilder.Redirect.DISCARD).start();
        }

        private String readLine() throws IOException {
            StringBuilder line = new StringBuilder();
            for (int next = stream.read(); next > 0 && next != '\n'; next = stream.read())
                line.append((char) next);
            return line.toString();
        }
    }
}
