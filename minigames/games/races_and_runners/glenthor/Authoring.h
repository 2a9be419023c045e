#pragma once
#include "minigames/games/races_and_runners/glenthor/RoadManager.h"

// Notes that level builders leave on their templates. Nothing in play reads them.
namespace Glenthor {

class LevelList : public Component {
public:
    List<Ref<SceneObject>> levelList;
};

class ListCreate : public Component {
public:
    Ref<SceneObject> prefab;
};

// The segments that a course is put together from: straight, plain, bends, gaps, rails.
class LevelCreate : public Component {
public:
    List<Ref<SceneObject>> zhidao, yiban, wandao, jiange, huagan, list;
    Ref<SceneObject> endPoint, last;
    Ref<Transform> lastPoint;
    int num = 0;

    Ref<BrokenRoad> Last() const { return list.Last()->transform->children().Last()->GetComponent<BrokenRoad>(); }
};

// What a skin changes around the course.
class LevelSkinsChange : public Component {
public:
    List<Ref<Material>> lv1FogMat, lv2FogMat, lv3FogMat, lv4FogMat;
    List<Ref<SceneObject>> lv1Building, lv2Building, lv3Building, lv4Building;
    Ref<SceneObject> lv1Bg, lv2Bg, lv3Bg, lv4Bg, lv1Floor, lv2Floor, lv3Floor, lv4Floor, fog1, fog2;
};

class DistanceFromStart : public Component {
public:
    float distanceFromStart = 0;
};

class LevelEnter : public Component {
public:
    void Init() {}
};

}
