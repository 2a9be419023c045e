#include "framework/util/UtilityTool.h"

#include "engine/core/begins-anew.h"
#include "engine/core/clock.h"

#include <fstream>
#include <limits>

namespace Dravo::Base {

meminfo::meminf meminfo::minf;
Callback<std::optional<std::string>(int)> UtilityTool::GetLanguage;
Callback<bool()> UtilityTool::HasNotchScreen;
static double startTime = Infinity;  // of the ticks: their first use
static const BeginsAnew slots(meminfo::minf, UtilityTool::GetLanguage, UtilityTool::HasNotchScreen, startTime);

bool meminfo::getMemInfo(bool useCache) {
    REPLACEABLE_STATIC(getMemInfo, useCache);
    return useCache ? getAvailableMem() != 0 : getMemInfoAndroid();
}

int meminfo::getAvailableMem() {
    REPLACEABLE_STATIC(getAvailableMem);
    return minf.memavailable / 1024;
}

bool meminfo::getMemInfoAndroid() {
    REPLACEABLE_STATIC(getMemInfoAndroid);
    static const std::map<std::string, int meminf::*> counters = {
        {"memtotal", &meminf::memtotal},   {"memfree", &meminf::memfree},   {"active", &meminf::active},
        {"inactive", &meminf::inactive},   {"cached", &meminf::cached},     {"swapcached", &meminf::swapcached},
        {"swaptotal", &meminf::swaptotal}, {"swapfree", &meminf::swapfree}, {"memavailable", &meminf::memavailable}};
    std::ifstream file("/proc/meminfo");
    if (!file) return false;
    for (std::string line; std::getline(file, line);) {
        const size_t colon = line.find(':');
        std::string key;
        for (char c : line.substr(0, colon))
            if (c != ' ') key += char(std::tolower(static_cast<unsigned char>(c)));
        if (auto counter = counters.find(key); counter != counters.end()) minf.*counter->second = std::stoi(line.substr(colon + 1));
    }
    return true;
}

namespace {

// How many bytes all texts share in front and behind; the two never overlap, and neither ends inside a character.
std::pair<size_t, size_t> Common(const List<std::string>& texts) {
    size_t shortest = std::numeric_limits<size_t>::max();
    for (const std::string& text : texts) shortest = std::min(shortest, text.size());
    auto same = [&](auto at) {
        for (const std::string& text : texts)
            if (at(text) != at(texts[0])) return false;
        return true;
    };
    size_t front = 0, behind = 0;
    while (front < shortest && same([&](const std::string& text) { return text[front]; })) ++front;
    if (front == shortest) front = 0;  // one begins with the other: only their ends tell them apart
    while (behind < shortest - front && same([&](const std::string& text) { return text[text.size() - 1 - behind]; })) ++behind;
    if (behind == shortest) behind = 0;
    auto inside = [&](size_t at) { return (texts[0][at] & 0xC0) == 0x80; };
    while (front > 0 && inside(front)) --front;
    while (behind > 0 && inside(texts[0].size() - behind)) --behind;
    return {front, behind};
}

}

int UtilityTool::GetDiffStr(const std::string& v1, const std::string& v2, std::string& o1, std::string& o2) {
    REPLACEABLE_STATIC(GetDiffStr, v1, v2, o1, o2);
    o1 = o2 = "";
    if (v1 == v2) return -1;
    const auto [front, behind] = Common({v1, v2});
    o1 = v1.substr(front, v1.size() - front - behind);
    o2 = v2.substr(front, v2.size() - front - behind);
    LogInfo(Format("GetDiffStr:{},{},{},{},{}", v1, v2, o1, o2, front));
    return behind + 1 >= front ? int(front) : -1;
}

void UtilityTool::GetDiffStrs(const List<std::string>& l2, List<std::string>& ol2) {
    REPLACEABLE_STATIC(GetDiffStrs, l2, ol2);
    List<std::string> middles;
    const auto [front, behind] = l2.empty() ? std::pair<size_t, size_t>() : Common(l2);
    for (const std::string& text : l2) middles.Add(text.substr(front, text.size() - front - behind));
    ol2 = std::move(middles);
}

std::string UtilityTool::CopyPathTo(Ref<Transform> sel, Ref<Transform> root) {
    REPLACEABLE_STATIC(CopyPathTo, sel, root);
    std::string path;
    for (Ref<Transform> node = sel; node; node = node->parent()) {
        path = node->name() + "/" + path;
        if (node == root) break;
    }
    return path.erase(path.find_last_not_of('/') + 1);
}

int UtilityTool::GetTickCount() {
    REPLACEABLE_STATIC(GetTickCount);
    const double now = Time::realTime();
    startTime = std::min(startTime, now);
    return int(std::min((now - startTime) * 1000, double(std::numeric_limits<int>::max())));
}

}

using CountDictionaryOfTexts = CountDictionary<std::string>;  // the one that scripts can make
DESCRIBE(CountDictionaryOfTexts) {
    FIELDS(dic, initCount)
    METHODS(Add, Remove, Clear)
}
DESCRIBE(Dravo::Base::meminfo::meminf) {
    FIELDS(memtotal, memfree, active, inactive, cached, swapcached, swaptotal, swapfree, memavailable)
}
DESCRIBE(Dravo::Base::meminfo) {
    STATICS(minf)
    METHODS(getMemInfoAndroid, getMemInfo, getAvailableMem)
}
DESCRIBE(Dravo::Base::UtilityTool) {
    STATICS(GetLanguage, HasNotchScreen)
    METHODS(GetDiffStr, GetDiffStrs, CopyPathTo, GetTickCount)
}
