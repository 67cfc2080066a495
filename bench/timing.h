#pragma once

#include <algorithm>
#include <chrono>
#include <ctime>
#include <vector>

/// How long this takes, in milliseconds.
template <class Run>
double Milliseconds(Run&& run) {
    const auto begin = std::chrono::steady_clock::now();
    run();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
}

/// The same without the moments in which the machine did something else. For what is asked of a single frame.
template <class Run>
double Worked(Run&& run) {
    const std::clock_t begin = std::clock();
    run();
    return 1e3 * static_cast<double>(std::clock() - begin) / CLOCKS_PER_SEC;
}

inline double Middle(std::vector<double> times) {
    const auto middle = times.begin() + static_cast<std::ptrdiff_t>(times.size() / 2);
    std::ranges::nth_element(times, middle);
    return *middle;
}
