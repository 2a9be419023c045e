#include "minigames/kits/race/Utilities.h"
#include "engine/data/text.h"
#include "engine/math/color.h"
#include "engine/math/random.h"
#include "engine/physics/navigation.h"
#include "minigames/kits/race/Buttons.h"
#include "minigames/kits/race/Effects.h"
#include "minigames/kits/race/Text2DOutline.h"
#include "minigames/kits/race/Tweenable.h"
#include "minigames/kits/small/Carried.h"
#include "minigames/kits/starter/LevelEnter.h"

using namespace engine;

DESCRIBE(race::TextUtils) { METHODS(Parse, Comma, SecToTime, Color) }
DESCRIBE(race::ColliderUtils) { METHODS(RandomPoint) }
DESCRIBE(race::LayerMaskUtils) { METHODS(Includes) }
DESCRIBE(race::NavMeshUtils, Component) { METHODS(RandomPoint) }
DESCRIBE(race::VectorUtils) {
    METHODS(GetRad, GetDeg, ClampMag, SetMag, SetRad, SetDeg, SetRadMag, PercentOf, PercentBy)
    OVERLOAD(Random, float(Vector2))
    OVERLOAD(Random, int(Vector2Int))
}
DESCRIBE(race::GameManager, Component) {
    STATE(debrisArea, fxArea)
    METHODS(DebrisArea, FxArea)
}
DESCRIBE(race::AnimationRigUtils, Component) {
    FIELDS(childrenToAdd)
    METHODS(AddAllChildren, AddAllChildren_Internal, SyncWorldPosAndRot)
}

namespace race {

std::string TextUtils::Parse(int64_t num) {
    if (num <= 999 || num == INT64_MAX) return Format("{}", num);
    struct {
        int64_t end;
        float unit;
        const char* sign;
    } sizes[] = {{1'000'000, 1e3f, "K"}, {1'000'000'000, 1e6f, "M"}, {1'000'000'000'000, 1e9f, "B"}, {INT64_MAX, 1e12f, "T"}};
    auto* size = sizes;
    while (num >= size->end) ++size;
    return Fill("{0:0.0}", float(num) / size->unit) + size->sign;
}
std::string TextUtils::Comma(int num) { return Fill("{0:N0}", num); }
std::string TextUtils::SecToTime(int sec) { return Fill("{0:D1}:{1:D2}", sec / 60, sec % 60); }
std::string TextUtils::Color(const std::string& text, engine::Color color) {
    return Format("<color=#{}>{}</color>", ColorText(color), text);
}

Vector3 ColliderUtils::RandomPoint(Ref<BoxCollider> box) {
    auto b = box->bounds();
    Vector3 low = b.center - b.size / 2, high = b.center + b.size / 2;
    float x = Random::Range(low.x, high.x), y = Random::Range(low.y, high.y);
    return {x, y, Random::Range(low.z, high.z)};
}

bool NavMeshUtils::RandomPoint(Vector3 center, float range, Vector3& result) {
    for (int i = 0; i < 30; ++i)
        if (Navigation::SamplePosition(center + Random::InsideUnitSphere() * range, 1, result)) return true;
    result = {};
    return false;
}

float VectorUtils::Random(Vector2 range) { return engine::Random::Range(range.x, range.y); }
int VectorUtils::Random(Vector2Int range) { return engine::Random::Range(range.x, range.y == INT_MAX ? range.y : range.y + 1); }

void AnimationRigUtils::AddAllChildren_Internal(Ref<Transform> t) {
    childrenToAdd.Add(t);
    for (auto& child : t->children()) AddAllChildren_Internal(child);
}

// ---- the level table ------------------------------------------------------------------------------------------------------------

TableReader::TableReader(Ref<TextAsset> asset) : asset_(asset), lines_(Split(asset->text, "\r")), header_(Split(lines_[0], ",")) {
    if (!Trim(lines_.Last()).empty()) LogError(Format("{}: line {} isn't read: each must end with CR LF", asset->path, lines_.count()));
}

bool TableReader::Read(Class& type, void* row) {
    if (++line_ + 1 >= lines_.count()) return false;
    auto cells = Split(lines_[line_], ",");
    auto refuse = [&](const std::string& why) {
        LogError(Format("{}: line {} {}", asset_->path, line_ + 1, why));
        return false;
    };
    if (cells.size() < header_.size()) return refuse(Format("has {} cells for {} columns", cells.size(), header_.size()));
    for (int i = 0; i < header_.count(); ++i) {
        if (header_.IndexOf(header_[i]) < i) return refuse("has two cells for " + header_[i]);
        auto* field = type.Ready().FindField(header_[i]);
        if (!field) continue;
        void* at = field->Address(row);
        if (field->type->kind == Kind::Text) {
            *static_cast<std::string*>(at) = cells[i];
            continue;
        }
        auto whole = ToInteger(cells[i]);
        auto number = ToNumber(cells[i]);
        if (field->type->kind == Kind::Float && number) *static_cast<float*>(at) = float(*number);
        else if (field->type->kind == Kind::Int32 && whole && std::in_range<int>(*whole)) *static_cast<int*>(at) = int(*whole);
        else return refuse("has no number for " + header_[i]);
    }
    return true;
}

// ---- names ----------------------------------------------------------------------------------------------------------------------

void Carry(const std::string& game, std::initializer_list<Class*> classes) {
    static Class* const rare[] = {&classOf<TweenAlpha>, &classOf<TweenColor>, &classOf<Text2DOutline>};
#define NAMED(T) std::pair<Class*, const char*>(&classOf<T>, #T)
    for (auto& [kit, name] : {NAMED(Tweenable),
                              NAMED(TweenActive),
                              NAMED(TweenAlpha),
                              NAMED(TweenColor),
                              NAMED(TweenPosition),
                              NAMED(TweenRotation),
                              NAMED(TweenScale),
                              NAMED(TweenSize),
                              NAMED(TweenAudioPitch),
                              NAMED(TweenAudioVolume),
                              NAMED(TweenIntensity),
                              NAMED(TweenMPB),
                              NAMED(TweenMaterial),
                              NAMED(FXAlphaCurve),
                              NAMED(FXIntensityCurve),
                              NAMED(FXRotationCurve),
                              NAMED(FXScaleCurve),
                              NAMED(FXExplosion),
                              NAMED(FXLineRendererCircle),
                              NAMED(FXRagdoll),
                              NAMED(FXCharacter),
                              NAMED(FXUtils),
                              NAMED(UIButton),
                              NAMED(UIButtonSwitch),
                              NAMED(InputManager),
                              NAMED(Events),
                              NAMED(ColliderTriggerEventReceiver),
                              NAMED(TextUtils),
                              NAMED(ColliderUtils),
                              NAMED(LayerMaskUtils),
                              NAMED(NavMeshUtils),
                              NAMED(VectorUtils),
                              NAMED(AnimationRigUtils),
                              NAMED(Text2DOutline),
                              std::pair<Class*, const char*>(&classOf<starter::LevelEnter>, "LevelEnter")})
        if (classes.size() ? std::ranges::find(classes, kit) != classes.end() : !std::ranges::count(rare, kit))
            kits::CarryClass(*kit, game + "." + name);
#undef NAMED
}

}
