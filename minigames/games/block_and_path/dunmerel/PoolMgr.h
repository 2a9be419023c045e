#pragma once
#include "minigames/kits/starter/PoolMgr.h"

namespace Dunmerel {

struct Kit;
using PoolMgr = starter::PoolMgr<Kit>;

}
