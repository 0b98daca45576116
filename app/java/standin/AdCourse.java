package standin;

import java.util.ArrayList;
import java.util.List;
import java.util.regex.Matcher;
import java.util.regex.Pattern;

/**
 * What an ad network does with one ad unit. It is written as a flat JSON object whose members are all optional:
 *
 * <pre>
 * load    "loaded" (usual), "error", "continue" or "none"
 * price   a number, "error" (usual) or "none"
 * token   the bid token, "failed" (usual) or "none"
 * show    a list of "shown", "clicked", "reward" and "closed"; usually what belongs to the unit's kind
 * paid    the revenue, told right after "shown"
 * ms      the delay before each event; usually 50
 * </pre>
 */
public final class AdCourse {
    private static final String TEXT = "\"([^\"]*)\"";
    private static final Recorder courses = new Recorder("adCourse");

    private final String json;

    static void set(String key, String json) {
        Recorder.answer("adCourse." + key, json);
    }

    public AdCourse(String key) {
        json = courses.text(key, courses.text("", "{}"));
    }

    /** A member that is a text or a number. */
    public String value(String name, String usual) {
        Matcher member = member(name, "(?:" + TEXT + "|([-+.\\w]+))");
        if (!member.find())
            return usual;
        return member.group(1) != null ? member.group(1) : member.group(2);
    }

    public List<String> list(String name, List<String> usual) {
        Matcher member = member(name, "\\[([^\\]]*)\\]");
        if (!member.find())
            return usual;
        List<String> items = new ArrayList<>();
        for (Matcher item = Pattern.compile(TEXT).matcher(member.group(1)); item.find();)
            items.add(item.group(1));
        return items;
    }

    /** Sends the events one after the other, each after the course's delay. */
    public void play(List<Runnable> events) {
        if (events.isEmpty())
            return;
        Recorder.after(Long.parseLong(value("ms", "50")), () -> {
            events.get(0).run();
            play(events.subList(1, events.size()));
        });
    }

    public void play(Runnable... events) {
        play(List.of(events));
    }

    private Matcher member(String name, String value) {
        return Pattern.compile("\"" + name + "\"\\s*:\\s*" + value).matcher(json);
    }
}
