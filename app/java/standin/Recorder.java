package standin;

import java.util.ArrayDeque;
import java.util.Deque;
import java.util.HashMap;
import java.util.Map;

/**
 * Keeps what the library tells the application layer, and holds the answers it gets.
 *
 * Tests use the static methods; each class of the layer has one recorder.
 */
public final class Recorder {
    private static final long DELAY = 50; // of answers that come later, in milliseconds
    private static final String NO_ANSWER = "none";

    private static final Deque<String> log = new ArrayDeque<>();
    private static final Map<String, String> answers = new HashMap<>();
    private static int mostLines = Integer.MAX_VALUE;

    private final String type;

    public Recorder(String type) {
        this.type = type;
    }

    // --- For tests -----------------------------------------------------------------------------------------------

    /** The calls without a result since the last take, one a line: common/platform.sendMail("a","b","c") */
    public static String takeLog() {
        synchronized (log) {
            String lines = String.join("\n", log);
            log.clear();
            return lines;
        }
    }

    /** What a method answers from now on, as "common/platform.getAppVersion"; "none": a request stays unanswered. */
    public static void answer(String method, String text) {
        synchronized (answers) {
            answers.put(method, text);
        }
    }

    /** How the ad of that key behaves from now on; "" stands for all that have no course of their own. See AdCourse. */
    public static void adCourse(String key, String json) {
        AdCourse.set(key, json);
    }

    public static void reset() {
        Later.dropAll();
        takeLog();
        synchronized (answers) {
            answers.clear();
        }
        Store.clearAll();
    }

    // --- For the host --------------------------------------------------------------------------------------------

    /** In play nobody takes the log, so only its end is kept. */
    public static void keepLast(int lines) {
        mostLines = lines;
    }

    /** Binds the natives of all classes here to the library. */
    public static void bind(String library) {
        System.load(library);
    }

    // --- For the classes of the application layer ----------------------------------------------------------------

    public void log(String method, Object... arguments) {
        StringBuilder line = new StringBuilder(type).append('.').append(method).append('(');
        for (int i = 0; i < arguments.length; ++i) {
            if (i > 0)
                line.append(',');
            append(line, arguments[i]);
        }
        synchronized (log) {
            log.add(line.append(')').toString());
            if (log.size() > mostLines)
                log.removeFirst();
        }
    }

    public String text(String method, String usual) {
        synchronized (answers) {
            String answer = answers.get(type + "." + method);
            return answer != null ? answer : usual;
        }
    }

    public boolean flag(String method, boolean usual) {
        String answer = text(method, null);
        return answer != null ? answer.equals("true") : usual;
    }

    public int number(String method, int usual) {
        return (int) decimal(method, usual);
    }

    public double decimal(String method, double usual) {
        String answer = text(method, null);
        return answer != null ? Double.parseDouble(answer) : usual;
    }

    public interface Reply {
        void send(String answer);
    }

    /** Answers a request a little later, from the timer's thread. */
    public void reply(String method, String usual, Reply reply) {
        String answer = text(method, usual);
        if (!answer.equals(NO_ANSWER))
            after(DELAY, () -> reply.send(answer));
    }

    public static void after(long milliseconds, Runnable task) {
        Later.add(milliseconds, task);
    }

    // --- Texts of the log ----------------------------------------------------------------------------------------

    private static void append(StringBuilder line, Object value) {
        if (value instanceof String) {
            appendText(line, (String) value);
        } else if (value instanceof byte[]) {
            for (byte one : (byte[]) value)
                line.append(Character.forDigit(one >> 4 & 15, 16)).append(Character.forDigit(one & 15, 16));
        } else if (value instanceof String[]) {
            String[] texts = (String[]) value;
            line.append('[');
            for (int i = 0; i < texts.length; ++i) {
                if (i > 0)
                    line.append(',');
                appendText(line, texts[i]);
            }
            line.append(']');
        } else {
            line.append(value);
        }
    }

    private static void appendText(StringBuilder line, String text) {
        line.append('"');
        for (int i = 0; i < text.length(); ++i) {
            char character = text.charAt(i);
            if (character == '"' || character == '\\')
                line.append('\\').append(character);
            else if (character == '\n')
                line.append("\\n");
            else if (character < ' ')
                line.append(String.format("\\u%04x", (int) character));
            else
                line.append(character);
        }
        line.append('"');
    }
}
