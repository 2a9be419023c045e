#pragma once
#include "engine/core/engine.h"

namespace Pellivar {
using namespace engine;

// A level's scene, and what its bottles hold at first: four pairs of water and poison, 100 being a full bottle.
struct Levels {
    int levelID = 0, typenum = 0;
    int water_num = 0, poison_num = 0, water_num1 = 0, poison_num1 = 0, water_num2 = 0, poison_num2 = 0, water_num3 = 0, poison_num3 = 0;
};

// The levels by position: level 1 is the first.
class LevelData {
public:
    static List<Levels> dataList;
    static List<List<int>> playdataList;  // the materials that come, by kind: 0 stones, 1 screws, 2 sponges
    static List<List<int>> numbers;       // how many of each, in the first eight levels

    static const Levels& Getdata();  // these three are of the open level
    static const List<int>& GetPlaydata();
    static const List<int>& Getnum();

    // How the bottles of a scene stand. 0: both crows fill one; 1: each has its own; 2: the same with two tubes each;
    // 3: as 1, but the water is evened out; 4 and 5: one bottle, of which each crow has a tube.
    static int LayoutOf(int typenum);
};

}
