#pragma once
#include <fstream>
#include <malloc.h>
#include <string>

// What the process holds in memory.
inline double ResidentMiB() {
    malloc_trim(0);
    std::ifstream status("/proc/self/status");
    std::string word;
    while (status >> word && word != "VmRSS:") {}
    double kiB = 0;
    status >> kiB;
    return kiB / 1024;
}
