package org.vestra.lib;

import java.io.IOException;
import java.nio.ByteBuffer;
import standin.VideoFrames;

/** Plays one video: hands its pictures over as they fall due, and tells what happens. */
public final class VestraMediaEngine {
    private static final int CLOSED = 0, PREPARING = 1, PLAYING = 2, PAUSED = 3, STOPPED = 4, ERROR = 5;
    private static final int ON_PLAYING = 0, ON_PAUSED = 1, ON_STOPPED = 2, ON_ERROR = 3;

    private static native void nativeFireEvent(long engine, int event);
    private static native void nativeStoreVideoMeta(
            long engine, int width, int height, int pictureWidth, int pictureHeight, int chromaOffset, int rotation, int format);
    private static native void nativeStoreLastVideoSample(long engine, ByteBuffer sample, int length);
    private static native void nativeStoreDuration(long engine, double seconds);
    private static native void nativeStoreCurrentTime(long engine, double seconds);

    private long engine; // every native runs under this object's lock, so none comes after the engine has let go

    private Player player; // null while closed
    private int state = CLOSED;
    private boolean autoPlay;
    private boolean loop;
    private boolean ended;
    private double rate = 1;
    private double time;
    private float aspectRatio;

    public static Object createMediaEngine() {
        return new VestraMediaEngine();
    }

    public synchronized void bindNativeObject(long address) {
        engine = address;
        if (address == 0)
            close();
    }

    public synchronized void setAutoPlay(boolean on) {
        autoPlay = on;
    }

    public synchronized boolean open(String source) {
        close();
        state = PREPARING;
        player = new Player(source);
        player.start();
        return true;
    }

    public synchronized boolean close() {
        player = null;
        state = CLOSED;
        time = 0;
        notifyAll();
        return true;
    }

    public synchronized boolean play() {
        return change(PLAYING, ON_PLAYING);
    }

    public synchronized boolean pause() {
        return state == PLAYING && change(PAUSED, ON_PAUSED);
    }

    public synchronized boolean stop() {
        if (state != PLAYING && state != PAUSED)
            return false;
        player.jumpTo(0);
        return change(STOPPED, ON_STOPPED);
    }

    public synchronized boolean setLoop(boolean on) {
        loop = on;
        return true;
    }

    public synchronized boolean setRate(double factor) {
        if (!(factor > 0))
            return false;
        rate = factor;
        return true;
    }

    public synchronized boolean setCurrentTime(double seconds) {
        if (player == null)
            return false;
        player.jumpTo(Math.max(seconds, 0));
        return true;
    }

    public synchronized boolean isPlaybackEnded() {
        return ended;
    }

    public synchronized int getState() {
        return state;
    }

    public synchronized float getVideoOriginAspectRatio() {
        return aspectRatio;
    }

    private boolean change(int next, int event) {
        if (state == CLOSED || state == PREPARING || state == ERROR || state == next)
            return false;
        state = next;
        ended = false;
        notifyAll();
        fire(event);
        return true;
    }

    private void fire(int event) {
        if (engine != 0)
            nativeFireEvent(engine, event);
    }

    /** The thread of one opened source. It ends when it is no longer the engine's player. */
    private final class Player extends Thread {
        private final String source;
        private VideoFrames frames;
        private double start; // where to go on reading; below 0: straight on
        private long due; // of the next picture, in nanoseconds

        Player(String source) {
            super("video");
            setDaemon(true);
            this.source = source;
        }

        void jumpTo(double seconds) {
            start = time = seconds;
            VestraMediaEngine.this.notifyAll();
        }

        @Override
        public void run() {
            try {
                frames = VideoFrames.open(source, 0);
                start = -1;
                if (begin()) {
                    while (waitForPlay())
                        showNext();
                }
            } catch (IOException | RuntimeException problem) {
                System.err.println("no video from " + source + ": " + problem.getMessage());
                fail();
            } catch (InterruptedException over) {
                // nobody interrupts this thread
            } finally {
                if (frames != null)
                    frames.close();
            }
        }

        private boolean begin() {
            synchronized (VestraMediaEngine.this) {
                if (player != this)
                    return false;
                aspectRatio = (float) frames.width / frames.height;
                if (engine != 0) {
                    nativeStoreDuration(engine, frames.duration);
                    nativeStoreVideoMeta(engine, frames.width, frames.height, frames.width, frames.height,
                            frames.width * frames.height, 0, VideoFrames.I420);
                }
                state = PAUSED;
                if (autoPlay)
                    play();
                return true;
            }
        }

        private boolean waitForPlay() throws InterruptedException {
            synchronized (VestraMediaEngine.this) {
                while (player == this && state != PLAYING)
                    VestraMediaEngine.this.wait();
                return player == this;
            }
        }

        private void showNext() throws IOException, InterruptedException {
            double from;
            synchronized (VestraMediaEngine.this) {
                from = start;
                start = -1;
            }
            if (from >= 0) {
                double last = Math.max(frames.duration - frames.interval, 0);
                frames.close();
                frames = VideoFrames.open(source, frames.duration > 0 ? Math.min(from, last) : from);
            }
            ByteBuffer picture = frames.next();
            synchronized (VestraMediaEngine.this) {
                if (player != this || start >= 0)
                    return;
                if (picture == null) {
                    end();
                    return;
                }
                if (engine != 0) {
                    nativeStoreLastVideoSample(engine, picture, picture.capacity());
                    nativeStoreCurrentTime(engine, time);
                }
                time += frames.interval;
                due = Math.max(due + (long) (frames.interval / rate * 1e9), System.nanoTime());
                long milliseconds = (due - System.nanoTime()) / 1_000_000;
                if (milliseconds > 0)
                    VestraMediaEngine.this.wait(milliseconds);
            }
        }

        private void end() {
            jumpTo(0);
            if (loop)
                return;
            state = STOPPED;
            ended = true;
            fire(ON_STOPPED);
        }

        private void fail() {
            synchronized (VestraMediaEngine.this) {
                if (player != this)
                    return;
                state = ERROR;
                fire(ON_ERROR);
            }
        }
    }
}
