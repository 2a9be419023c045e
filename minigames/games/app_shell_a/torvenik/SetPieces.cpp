#include "minigames/games/app_shell_a/torvenik/SetPieces.h"
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/torvenik/PlayerControl.h"

DESCRIBE(TorvenikEnter::DatasInfo, engine::Component) {
    FIELDS(colorList, basicAtk, addAtkNum, basicHp, addHpNum, basicOffLine, addOffLineNum, offLineTimeReward, time, g, hitAndFlySpeed)
    FIELDS(basicUp, reviveSteps, rewardNum)
    STATE(layerMask, skillChoose)
    STATICS(instance)
    METHODS(TimeInfo)
}
DESCRIBE(TorvenikEnter::CameraMove, engine::Component) {
    STATICS(instance)
    METHODS(Init, CameraVibrations)
}
DESCRIBE(TorvenikEnter::OpenDoor, engine::Component) {
    FIELDS(anim)
    METHODS(Init, OpenDoorIng, Guang, PlayLock_1)
}
DESCRIBE(TorvenikEnter::DoorInfo) { FIELDS(openDoorList) }
DESCRIBE(TorvenikEnter::GroundInfo, engine::Component) {
    FIELDS(doorInfoList, glowLines, cameraColor, gardens)
    STATE(groundTpye)
    STATICS(instance)
    METHODS(Init, OpenDoor, ShowHideGlowLines)
}
DESCRIBE(TorvenikEnter::Ghost, shella::Ghost) {}
DESCRIBE(TorvenikEnter::Shadow, engine::Component) {
    FIELDS(interval, lifeCycle)
    STATE(lastCombinedTime, meshFilters, skinedMeshRenderers, objs)
}

namespace TorvenikEnter {

void DatasInfo::TimeInfo() {
    auto& data = AppData::instance();
    const auto step = shella::MoveSignInOn(data.myTime, data.yesDay, data.dayHaveOk);
    if (step != shella::SignInStep::None) ++data.yesDayAll;
    if (step == shella::SignInStep::NewCycle) {
        data.maxBool = true;
        LogInfo("重置...");
    }
    data.first = true;
}

int DatasInfo::OffLineIncome() const { return int((addOffLineNum * float(AppData::instance().offLineLv) + 1) * float(basicOffLine)); }

void CameraMove::Init(int num1, int num2) {
    _shakeCount = Random::Range(num1, num2);
    _isShake = true;
}

void CameraMove::CameraVibrations(int range, float time) { Tweens::ShakePosition(transform, time, {0.2f, 0.2f, 0}, range); }

void CameraMove::Update() {
    constexpr float StepTime = 0.002f;
    if (!_isShake) {
        _currentPosition = transform->localPosition();
        return;
    }
    if (Time::gameTime() - _shakeTime <= StepTime || _shakeCount <= 0) return;
    _shakeTime = Time::gameTime();
    _isShake = --_shakeCount > 1;
    const float by = _isShake ? Random::Range(-0.04f, 0.02f) : 0;
    transform->localPosition(_currentPosition + Vector3(by, by, by));
}

void OpenDoor::Guang() { GroundInfo::instance->ShowHideGlowLines(true); }

void GroundInfo::ShowGarden(int level) {
    if (!gardens.empty()) ShowOnly(gardens, (level - 1) / 2 % gardens.count());
}

void GroundInfo::Init(int look) {
    groundTpye = look;
    PlayerControl::instance->mCamera->backgroundColor = cameraColor[look];
}

void GroundInfo::OpenDoor(bool init) {
    for (auto& door : doorInfoList[groundTpye].openDoorList) init ? door->Init() : door->OpenDoorIng();
}

void GroundInfo::ShowHideGlowLines(bool show) {
    glowLines->object->SetActive(show);
    if (show) glowLines->Play();
}

bool Ghost::Slides() const { return PlayerControl::instance->moveBoolIng; }

void Shadow::Start() {
    meshFilters = GetComponentsInChildren<MeshFilter>();
    skinedMeshRenderers = GetComponentsInChildren<SkinnedMeshRenderer>();
}

void Shadow::Update() {
    if (Time::gameTime() - lastCombinedTime <= interval) return;
    lastCombinedTime = Time::gameTime();
    for (auto& figure : skinedMeshRenderers) {
        auto pose = New<Mesh>();
        figure->BakeMesh(pose);
        Leave(*figure, pose, Vector3::one);
    }
    for (auto& filter : meshFilters)
        if (auto renderer = filter->GetComponent<MeshRenderer>()) Leave(*renderer, filter->sharedMesh, filter->transform->worldScale());
}

void Shadow::Leave(const Renderer& original, Ref<Mesh> mesh, Vector3 scale) {
    auto copy = CreateObject("Shadow");
    copy->transform->SetPlace(original.transform->position(), original.transform->rotation());
    copy->transform->localScale(scale);
    copy->AddComponent<MeshFilter>()->sharedMesh = mesh;
    auto renderer = copy->AddComponent<MeshRenderer>();
    renderer->sharedMaterials = original.sharedMaterials;
    objs.Add(copy);
    StartRoutine(Fade(renderer));
}

Routine Shadow::Fade(Ref<Renderer> copy) {
    for (float left = lifeCycle; left > 0; left -= Time::frameTime()) {
        PropertyBlock look;
        look.SetFloat("_Alpha", left / lifeCycle);
        copy->SetPropertyBlock(look);
        co_await NextFrame();
    }
    objs.Remove(copy->object);
    Destroy(copy->object);
}

void Shadow::OnDisable() {
    for (auto& copy : std::exchange(objs, {})) DestroyNow(copy);
}

}
