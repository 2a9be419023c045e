#pragma once
#include "minigames/kits/starter/BundleLoader.h"
#include "minigames/kits/starter/StaticTable.h"

// What this game takes from the starter kit.
namespace HarlowicsMG {
using namespace engine;
using starter::CsvUtil;

struct Kit {
    static constexpr const char* folder = "harlowicsmg";
};
using BundleLoader = starter::BundleLoader<Kit>;

}
