#pragma once
#include "engine/physics/physics.h"
#include "minigames/host/GameEntry.h"

namespace race {
using namespace engine;

struct TextUtils {
    static std::string Parse(int64_t num);  // "1.5K"
    static std::string Comma(int num);      // "1,500"
    static std::string SecToTime(int sec);  // "1:05"
    static std::string Color(const std::string& text, engine::Color color);
};

struct ColliderUtils {
    static Vector3 RandomPoint(Ref<BoxCollider> box);
};

struct LayerMaskUtils {
    static bool Includes(int layerMask, int layer) { return layer >= 0 && layer < 32 && uint32_t(layerMask) >> layer & 1; }
};

class NavMeshUtils : public Component {
public:
    static bool RandomPoint(Vector3 center, float range, Vector3& result);  // where one can stand
};

// Flat vectors by length and direction; angles in radians unless named otherwise. The setters change what they are given.
struct VectorUtils {
    static float GetRad(Vector2 v) { return std::atan2(v.y, v.x); }
    static float GetDeg(Vector2 v) { return GetRad(v) * 57.29578f; }
    static Vector2 ClampMag(Vector2& v, float mag) { return SetMag(v, Clamp(v.length(), 0.f, mag)); }
    static Vector2 SetMag(Vector2& v, float mag) { return SetRadMag(v, GetRad(v), mag); }
    static Vector2 SetRad(Vector2& v, float rad) { return SetRadMag(v, rad, v.length()); }
    static Vector2 SetDeg(Vector2& v, float deg) { return SetRad(v, deg * 0.017453292f); }
    static Vector2 SetRadMag(Vector2& v, float rad, float mag) { return v = Vector2(std::cos(rad), std::sin(rad)) * mag; }
    static float Random(Vector2 range);
    static int Random(Vector2Int range);  // both included
    static float PercentOf(Vector2 range, float value) { return (value - range.x) / (range.y - range.x); }
    static float PercentBy(Vector2 range, float percent) { return range.x + (range.y - range.x) * percent; }
};

// On a race's root: where it keeps loose things.
class GameManager : public Component {
public:
    Ref<Transform> debrisArea, fxArea;

    Ref<Transform> DebrisArea() { return Child(debrisArea, "Debris Area"); }
    Ref<Transform> FxArea() { return Child(fxArea, "FX Area"); }
    void Awake() override { KeepAcrossScenes(object); }

private:
    Ref<Transform> Child(Ref<Transform>& known, const char* name) { return known ? known : known = transform->Find(name); }
};

// Collects the bones of a model, and follows one.
class AnimationRigUtils : public Component {
public:
    List<Ref<Transform>> childrenToAdd;  // each parent before its children

    void AddAllChildren() { AddAllChildren_Internal(transform); }
    void AddAllChildren_Internal(Ref<Transform> t);
    void SyncWorldPosAndRot(Ref<Transform> target) { transform->SetPlace(target->position(), target->rotation()); }
};

// The level table: a header names the fields of Row, and the first line below it belongs to level 1. Lines end with a carriage
// return; what follows the last one isn't read. A line that can't be read ends the table, with an error.
class TableReader {
public:
    explicit TableReader(Ref<TextAsset> asset);
    bool Read(Class& type, void* row);  // false: no more

private:
    Ref<TextAsset> asset_;
    List<std::string> lines_, header_;
    int line_ = 0;
};
template<class Self, class Row> class LevelTable : public Object, public tq::Singleton<Self> {
public:
    List<Row> CSVDataList;

    void LoadCSVData(Ref<TextAsset> cvsObject) {
        CSVDataList.clear();
        TableReader table(cvsObject);
        for (Row row; table.Read(classOf<Row>, &row); row = {}) CSVDataList.Add(row);
    }
};

// Gives kit classes the names by which a game's templates and scripts call them: "Game.TweenScale". Without a list it is
// those of every race: all but TweenAlpha, TweenColor and Text2DOutline.
void Carry(const std::string& game, std::initializer_list<Class*> classes = {});

}
