#pragma once

#include <benchmark/benchmark.h>
#include <time.h>

#include <algorithm>
#include <vector>

namespace vardex {

/// Processor time of this thread, in seconds.
inline double threadSeconds() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

/// Measures two things by turns, so that the machine's other work slows both alike, and reports
/// the ratio of their median processor times beside the one that is to be kept.
template <class Work, class Reference>
void reportRatio(benchmark::State& state, Work work, Reference reference, double allowed) {
    std::vector<double> times[2];
    const auto measure = [](auto& run, std::vector<double>& list) {
        const double begin = threadSeconds();
        run();
        list.push_back(threadSeconds() - begin);
    };
    for ([[maybe_unused]] auto _ : state) {
        measure(reference, times[0]);
        measure(work, times[1]);
    }
    const auto median = [](std::vector<double>& list) {
        std::nth_element(list.begin(), list.begin() + static_cast<long>(list.size() / 2),
                         list.end());
        return list[list.size() / 2];
    };
    state.counters["ratio"] = median(times[1]) / median(times[0]);
    state.counters["allowed"] = allowed;
    state.counters["ms"] = median(times[1]) * 1000;
}

}  // namespace vardex
