#include "minigames/games/races_and_runners/keltavo3d/LevelData.h"
#include "engine/math/random.h"

using namespace engine;

DESCRIBE(Keltavo3D::ColorType) { VALUES(yellow, Purple, Blue) }
DESCRIBE(Keltavo3D::PositonType) { VALUES(None, Left, Right, Center) }
DESCRIBE(Keltavo3D::RopeBoxData) { FIELDS(boxType, Scale, Postion, Rotation, Parent) }
DESCRIBE(Keltavo3D::RopeAData) { FIELDS(Scale, Postion, Rotation, Parent, ColorType, PositonType) }
DESCRIBE(Keltavo3D::LevelData, Component) {
    FIELDS(ropeBoxDatas, ropeADatas)
    METHODS(Init, GetBoxByType, GetRopeAById)
}
DESCRIBE(Keltavo3D::LoadPrefabs, Component) {
    STATICS(instance)
    FIELDS(prefabList)
    METHODS(GetPrefabById)
}
DESCRIBE(Keltavo3D::BoxController, Keltavo3D::Waiting) {
    FIELDS(isprobabilityDisable)
    STATE(_animator, needHideObj, myBoxCollider, effectPos)
    METHODS(GetNeedHideObj)
}
DESCRIBE(Keltavo3D::RopeData) { FIELDS(Id, IsRow, Parent, Position, Rotation) }
DESCRIBE(Keltavo3D::BoxObj, Component) {
    FIELDS(ropeDatas, rowPrefab, colPrefab)
    VIEWS(GetCount, GetBoxController)
    METHODS(Init)
}
DESCRIBE(Keltavo3D::Deadly, Component) {}
DESCRIBE(Keltavo3D::HammerController, Keltavo3D::Deadly) {}
DESCRIBE(Keltavo3D::RotateSawController, Keltavo3D::Deadly) {}
DESCRIBE(Keltavo3D::MoneyController, Component) {}
DESCRIBE(Keltavo3D::PiceMoneyController, Keltavo3D::MoneyController) {}
DESCRIBE(Keltavo3D::RopeA, Component) { FIELDS(colorType, positonType) }
DESCRIBE(Keltavo3D::RopeMoneyController, Component) {}
DESCRIBE(Keltavo3D::RopeObstacleController, Component) {}

namespace Keltavo3D {

// ---- building ------------------------------------------------------------------------------------------------------------------

Ref<SceneObject> LevelData::GetBoxByType(int boxType) const {
    static const std::map<int, int> templates{{4, 0}, {6, 0}, {8, 1}, {10, 2}, {12, 3}, {14, 3}, {16, 4}};
    const auto found = templates.find(boxType);
    return found == templates.end() ? nullptr : LoadPrefabs::instance->GetPrefabById(found->second);
}
Ref<SceneObject> LevelData::GetRopeAById(ColorType colorType, PositonType positonType) const {
    static constexpr int templates[3][4] = {{5, 8, 10, 16}, {6, 9, 14, 12}, {7, 11, 15, 13}};
    return LoadPrefabs::instance->GetPrefabById(templates[int(colorType)][int(positonType)]);
}

template<class Record> static Ref<SceneObject> Place(Ref<SceneObject> prefab, const Record& r) {
    if (!prefab) throw Error("no template for a record of this level");
    const auto made = Instantiate(prefab, r.Postion, r.Rotation, r.Parent->transform);
    made->transform->localScale(r.Scale);
    made->SetActive(true);
    return made;
}
void LevelData::Init() {
    for (auto& r : ropeBoxDatas) {
        const auto box = Place(GetBoxByType(r.boxType), r);
        box->GetComponent<BoxObj>()->Init();
        box->name("Box_Money (1)");  // by which cards know it
    }
    for (auto& r : ropeADatas) Place(GetRopeAById(r.ColorType, r.PositonType), r);
}

void BoxObj::Init() {
    for (auto& r : ropeDatas) {
        const auto parent = r.Parent->transform;
        const auto rope = Instantiate(r.IsRow ? rowPrefab : colPrefab, parent->TransformPoint(r.Position), r.Rotation, parent);
        rope->SetActive(true);
        GetBoxController()->needHideObj.Add(rope);
    }
    name(Format("{}_{}", name(), GetCount()));
}

// ---- boxes ---------------------------------------------------------------------------------------------------------------------

void BoxController::Awake() {
    _animator = transform->child(0)->GetComponent<Animator>();
    myBoxCollider = GetComponent<BoxCollider>();
    effectPos = transform->child(1);
}

Ref<SceneObject> BoxController::GetNeedHideObj() {
    const auto rope = std::ranges::find_if(needHideObj, [](auto& r) { return r->active(); });
    if (rope == needHideObj.end()) return {};
    (*rope)->SetActive(false);
    if (*rope != needHideObj.back()) Effects()->PlayBlueRopeBroke(effectPos->position(), 0.6f, TrackOf(*this));
    else {
        myBoxCollider->enabled(false);
        _animator->SetTrigger("Open");
        Delay(0.3f, {this, &BoxController::ShowReward});
    }
    return *rope;
}

void BoxController::ShowReward() {
    const int shown = Random::Range(0, 2);
    const bool any = !isprobabilityDisable || Random::Range(0, 3) < 2;
    for (int i : {0, 1}) transform->child(2 + i)->object->SetActive(any && i == shown);
}

// ---- what a runner touches -----------------------------------------------------------------------------------------------------

static Ref<PlayerController> RunnerIn(const Collision& collision) {
    return IsRunner(collision.object) ? collision.object->GetComponent<PlayerController>() : nullptr;
}
void BoxController::OnCollisionEnter(const Collision& collision) {
    if (const auto runner = RunnerIn(collision)) runner->PlayerDeath();
}
void Deadly::OnCollisionEnter(const Collision& collision) {
    if (const auto runner = RunnerIn(collision)) runner->PlayerDeath();
}
void MoneyController::OnCollisionEnter(const Collision& collision) {
    if (!RunnerIn(collision)) return;
    object->SetActive(false);
    Play(Taken);
}

}
