#pragma once
// The headers in here have include guards: one that the compiler's cache hands out knows other file times, and then `#pragma once`
// alone would let them in twice.
#include "engine/core/engine.h"
#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <fstream>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>
