/*
 * Forks, runs the function in the copy, and turns the way the copy ended into one status for the
 * waiting parent.
 */
#include "app/host/child_process.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

int runInChildProcess(const std::function<int()>& run)
{
    constexpr int firstSignalStatus = 128;
    std::fflush(nullptr); // The copy would write what is buffered a second time.
    const pid_t child = fork();
    if (child == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        // Returning instead would unwind the caller's frames in the copy too, and their
        // destructors could delete folders that the parent still uses.
        std::exit(run());
    }
    int status = 0;
    if (child < 0 || waitpid(child, &status, 0) < 0) {
        std::perror("play");
        return EXIT_FAILURE;
    }
    if (WIFEXITED(status))
        return WEXITSTATUS(status);
    psignal(WTERMSIG(status), "play");
    // A copy that SIGSEGV ends, signal 11, gives 139.
    return firstSignalStatus + WTERMSIG(status);
}
