#pragma once
#include <benchmark/benchmark.h>
#include <algorithm>
#include <chrono>

// In seconds.
template<class F> double TimeOf(F&& f) {
    const auto start = std::chrono::steady_clock::now();
    f();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Two times and their ratio, which is what counts: the times are the machine's.
inline void Report(benchmark::State& state, double ours, double bare) {
    state.counters["ours, s"] = ours;
    state.counters["bare, s"] = bare;
    state.counters["ratio"] = ours / bare;
}

// Both sides by turns, and the least time of each, as machines have other things to do.
template<class A, class B> void Compare(benchmark::State& state, A&& ours, B&& bare) {
    double least = 1e9, leastBare = 1e9;
    for (auto _ : state) {
        least = std::min(least, TimeOf(ours));
        leastBare = std::min(leastBare, TimeOf(bare));
    }
    Report(state, least, leastBare);
}
