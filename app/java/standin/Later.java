package standin;

import java.util.ArrayDeque;
import java.util.Queue;
import java.util.Timer;
import java.util.TimerTask;
import java.util.TreeMap;
import org.vestra.lib.VestraHelper;

/**
 * The one timer for everything that the application layer answers later.
 *
 * It runs on a thread of its own in real time. A scripted run drives it instead, by the library's clock.
 */
public final class Later {
    private static final TreeMap<Long, Queue<Runnable>> waiting = new TreeMap<>(); // by the millisecond at which they are due
    private static boolean driven;
    private static Timer timer;

    /** From now on tasks run only in step(). */
    public static synchronized void drive() {
        driven = true;
    }

    /** Runs the tasks that are due on the calling thread, in their order. */
    public static void step() {
        for (Runnable task = takeDue(); task != null; task = takeDue())
            runLogged(task);
    }

    static synchronized void add(long milliseconds, Runnable task) {
        if (driven) {
            waiting.computeIfAbsent(now() + milliseconds, time -> new ArrayDeque<>()).add(task);
            return;
        }
        if (timer == null)
            timer = new Timer("application layer", true);
        timer.schedule(new TimerTask() {
            @Override
            public void run() {
                runLogged(task);
            }
        }, milliseconds);
    }

    static synchronized void dropAll() {
        if (timer != null)
            timer.cancel();
        timer = null;
        driven = false;
        waiting.clear();
    }

    private static synchronized Runnable takeDue() {
        if (waiting.isEmpty() || waiting.firstKey() > now())
            return null;
        Queue<Runnable> first = waiting.firstEntry().getValue();
        if (first.size() == 1)
            waiting.pollFirstEntry();
        return first.remove();
    }

    private static long now() {
        return Math.round(VestraHelper.nativeSeconds() * 1000);
    }

    private static void runLogged(Runnable task) {
        try {
            task.run();
        } catch (Throwable problem) { // it would end the timer
            problem.printStackTrace();
        }
    }
}
