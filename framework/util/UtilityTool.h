#pragma once

#include "engine/core/scene.h"

#include <cstdint>
#include <map>
#include <string>
#include <utility>

// Flags that keep count of those that are set.
template<class TKey> class CountDictionary {
public:
    std::map<TKey, bool> dic;
    int initCount = 0;

    bool operator[](const TKey& key) const {
        auto flag = dic.find(key);
        return flag != dic.end() && flag->second;
    }
    void Add(const TKey& key, bool value) {
        bool& flag = dic[key];
        if (!flag) ++initCount;
        flag = value;
    }
    void Remove(const TKey& key) {
        if (std::exchange(dic[key], false)) --initCount;
    }
    void Clear() { *this = {}; }
};

namespace Dravo::Base {
using namespace engine;

// The kernel's summary of the memory, as last read.
class meminfo {
public:
    struct meminf {
        int memtotal = 0, memfree = 0, active = 0, inactive = 0, cached = 0, swapcached = 0, swaptotal = 0, swapfree = 0,
            memavailable = 0;  // kB
    };
    static meminf minf;

    static bool getMemInfoAndroid();
    static bool getMemInfo(bool useCache);
    static int getAvailableMem();  // MiB
};

class UtilityTool {
public:
    static Callback<std::optional<std::string>(int)> GetLanguage;  // both are set by scripts
    static Callback<bool()> HasNotchScreen;

    // The middles in which two texts differ, and where they begin: "abcX12yz" and "abcYY12yz" give "X", "YY" and 3. −1 when
    // what they share in front is over one character longer than what they share behind.
    static int GetDiffStr(const std::string& v1, const std::string& v2, std::string& o1, std::string& o2);
    static void GetDiffStrs(const List<std::string>& l2, List<std::string>& ol2);
    static std::string CopyPathTo(Ref<Transform> sel, Ref<Transform> root);  // "a/b/c"
    static int GetTickCount();                                               // milliseconds since the first use
};

struct Utility {
    template<class T> static void Swap(T& a, T& b) { std::swap(a, b); }
};

}
