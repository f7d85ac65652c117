#include "platform/linux/helper_jobs.h"

#include "platform/helper_jobs.h"
#include "platform/linux/gst_objects.h"

namespace vardex {

void helpIfAsked(int argc, char** argv) {
    if (argc != 2) return;
    const String word = toString(argv[1]);
    if (word == HelperJobs::player) {
        // Now, before a video waits for it.
        Background::run([](const StopToken&) { Gst::init(); });
        answerQuestions(HelperJobs::play);
    }
    if (word == HelperJobs::scanner) answerQuestions(HelperJobs::scan);
}

}  // namespace vardex
