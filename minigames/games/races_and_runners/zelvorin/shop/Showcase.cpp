#include "minigames/games/races_and_runners/zelvorin/shop/Showcase.h"
#include "minigames/games/races_and_runners/zelvorin/base/UIMgr.h"
#include "minigames/games/races_and_runners/zelvorin/shop/Feedback.h"

DESCRIBE(ZelvorinEnter::ShowcasePicture, engine::Component) { FIELDS(stage, onShown) }
DESCRIBE(ZelvorinEnter::UIShowModeSys, engine::Component) {
    FIELDS(mainModeTras, resultTransParent)
    STATE(playerMode, resultMode, gunModeL, gunModeR, trail_L, trail_R, avatarContor, beforeMode, totalTime)
    STATICS(Instance)
    METHODS(SetSkinMode, SetSinComponent, ChangePlayAnimation, PlayResultModeAnimation)
}
DESCRIBE(ZelvorinEnter::GunMoveAni, engine::Component) {
    FIELDS(moveTime, totalTime)
    STATE(offsetVec, rotateVec, initialPos, targetPos, initialScaleVec, targetScaleVec, scaleMultiple, curTime, corotinueTime, isChange,
          isRotate)
    METHODS(ChoseRotateMode)
    METHOD(LocalScaleContinue, [](engine::Ref<ZelvorinEnter::GunMoveAni> self) { self->StartRoutine(self->LocalScaleContinue()); })
}
DESCRIBE(ZelvorinEnter::ShowModeSys, engine::Component) {
    FIELDS(parentTrans, mainModeTras, lootParentTrans, transformArray)
    STATE(playmodeList, gunList, playerMode, gunModeL, gunModeR, trail_L, trail_R, lootPlayerMode, avatarContor)
    STATICS(Instance)
    METHODS(SetSinComponent, ShowStandControl, ControlGunRotate, CreateModeWithLoots)
}

namespace ZelvorinEnter {

void ShowcasePicture::OnEnable() {
    if (!stage) return;
    auto camera = stage->GetComponentInChildren<Camera>(true);
    const Rect area = As<RectTransform>(transform)->rect();
    if (!texture_) texture_ = RenderTexture::Create(std::max(int(area.width), 16), std::max(int(area.height), 16));
    camera->targetTexture = texture_;
    GetComponent<RawImage>()->texture(texture_);
    stage->SetActive(true);
    StartRoutine(Tell());
}
Routine ShowcasePicture::Tell() {
    co_await NextFrame();
    co_await NextFrame();  // what stands there has started
    onShown();
}
void ShowcasePicture::OnDisable() { Show(stage, false); }

// ---- bodies, and what they hold --------------------------------------------------------------------------------------------------------

static void Put(Ref<SceneObject> piece, Ref<Transform> parent, Vector3 at = {}, Vector3 euler = {}, std::optional<float> scale = 1) {
    if (!piece) return;
    piece->transform->SetParent(parent, false);
    piece->transform->localPosition(at);
    piece->transform->localEulerAngles(euler);
    if (scale) piece->transform->localScale(Vector3::one * *scale);
}
static void Replace(Ref<SceneObject>& old, Ref<SceneObject> by) {
    if (old) Destroy(old);
    old = by;
}

static Ref<SceneObject> NewBody(int id) {
    return Tables()->_playerModeListConfig->GetMode(SkinMgr::Instance().GetPlayModeInfo(id).modeName);
}
static Ref<SceneObject> NewGun(int id) { return Tables()->_gunListConfig->GetGunMode(SkinMgr::Instance().GetGunInfo(id).gunName); }
static Ref<SceneObject> NewTrail(int id) { return Tables()->_trailListConfig->GetMode(SkinMgr::Instance().GetTrailingInfo(id).trailName); }

Ref<AvatarControl> PlaceBody(Ref<SceneObject>& mode, Ref<Transform> parent, int bodyId) {
    Replace(mode, NewBody(bodyId));
    if (!mode) return {};
    Put(mode, parent);
    auto avatar = mode->GetComponent<AvatarControl>();
    avatar->MaterialControl(true);
    return avatar;
}
void HoldGuns(Ref<SceneObject>& left, Ref<SceneObject>& right, Ref<AvatarControl> avatar, int gunId) {
    if (!avatar) return;
    Replace(left, NewGun(gunId));
    Replace(right, NewGun(gunId));
    Put(left, avatar->palmLNode, {}, {180, 0, 0}, {});  // as large as its template
    Put(right, avatar->palmRNode, {}, {}, {});
}
void HoldTrails(Ref<SceneObject>& left, Ref<SceneObject>& right, Ref<AvatarControl> avatar, int trailId) {
    if (!avatar) return;
    Replace(left, NewTrail(trailId));
    Replace(right, NewTrail(trailId));
    Put(left, avatar->palmLNode);
    Put(right, avatar->palmRNode);
}

// ---- the figure of the skin screen -----------------------------------------------------------------------------------------------------

void UIShowModeSys::SetPlayerModeComponent() {
    avatarContor = PlaceBody(playerMode, mainModeTras, SkinMgr::Instance().GetPlayerModeIndex());
    HoldTrails(trail_L, trail_R, avatarContor, SkinMgr::Instance().GetTrailIndex());
}
void UIShowModeSys::SetSkinMode() { SetPlayerModeComponent(); }

void UIShowModeSys::SetSinComponent(SkinType type) {
    if (type == SkinType::PlayBody) ChangeBody();
    if (type == SkinType::Gun) HoldGuns(gunModeL, gunModeR, avatarContor, SkinMgr::Instance().GetGunModeIndex());
    if (type == SkinType::Trailing) HoldTrails(trail_L, trail_R, avatarContor, SkinMgr::Instance().GetTrailIndex());
}

// The old one keeps its trails, and goes while the new one comes.
void UIShowModeSys::ChangeBody() {
    Replace(beforeMode, std::exchange(playerMode, nullptr));
    const auto before = std::exchange(avatarContor, nullptr);
    trail_L = trail_R = nullptr;
    SetPlayerModeComponent();
    if (!avatarContor) return;
    totalTime = avatarContor->PlayAnimation_ChangingRole_UpVersion("ChangeRole_In");
    if (!before || !beforeMode) return;
    before->anim->Play("ChangeRole_Out");
    if (MaskDynamicMgr::Instance) MaskDynamicMgr::Instance->BlockFor(totalTime);
    Destroy(beforeMode, totalTime);
}

void UIShowModeSys::ChangePlayAnimation(SkinType type) {
    if (!avatarContor || type == SkinType::Gun) return;
    avatarContor->PlayAnimation_ShowTrailing(type == SkinType::Trailing ? "dance" : "Show_01");
}

void UIShowModeSys::PlayResultModeAnimation(bool isPassLevel) {
    auto avatar = PlaceBody(resultMode, resultTransParent, SkinMgr::Instance().GetPlayerModeIndex());
    HoldTrails(resultTrail_L, resultTrail_R, avatar, SkinMgr::Instance().GetTrailIndex());
    if (avatar) avatar->PlayAnimation_ChangingRole(isPassLevel ? "Victory" : "Failure");
}

Ref<SceneObject> UIShowModeSys::CreateBossSuitTrail(const SkinDataId& dataId, Ref<AvatarControl>& avatarCtr) {
    Ref<SceneObject> suit, gunL, gunR, trailL, trailR;
    avatarCtr = PlaceBody(suit, transform, dataId.playBodyID);
    HoldGuns(gunL, gunR, avatarCtr, dataId.gunID);
    HoldTrails(trailL, trailR, avatarCtr, dataId.trailingID);
    return suit;
}

// ---- the hall --------------------------------------------------------------------------------------------------------------------------

void ShowModeSys::Start() {
    const auto& bodies = Tables()->_playerModeListConfig->modeList;
    const auto& guns = Tables()->_gunListConfig->modeList_Gun;
    for (int i = 0; i < transformArray.count(); ++i) {
        const Vector3 at = transformArray[i]->position();
        auto body = Instantiate(bodies[i], parentTrans), gun = Instantiate(guns[i], parentTrans);
        body->transform->position(at);
        body->transform->localScale(Vector3::one);
        gun->transform->position(transformArray[i]->TransformPoint(Vector3::up));  // the hall grows with the screen
        gun->AddComponent<GunMoveAni>();
        playmodeList.Add(body);
        gunList.Add(gun);
    }
    const auto worn = SkinMgr::Instance().GetCurSkinDataID();
    SetSinComponent(SkinType::PlayBody, worn.playBodyID);
    SetSinComponent(SkinType::Gun, worn.gunID);
    SetSinComponent(SkinType::Trailing, worn.trailingID);
    ShowStandControl(SkinType::Gun);
}

void ShowModeSys::OnEnable() {
    if (playerMode) SetSinComponent(SkinType::PlayBody, 0);  // it may wear something else by now
}

void ShowModeSys::SetGuns() {
    HoldGuns(gunModeL, gunModeR, avatarContor, SkinMgr::Instance().GetGunModeIndex());
    if (gunModeL) gunModeL->transform->localPosition({0.14f, 0.124f, 0});
}
void ShowModeSys::SetTrails() { HoldTrails(trail_L, trail_R, avatarContor, SkinMgr::Instance().GetTrailIndex()); }

// Shows what is worn now: the number is not asked.
void ShowModeSys::SetSinComponent(SkinType type, int) {
    if (type == SkinType::PlayBody) avatarContor = PlaceBody(playerMode, mainModeTras, SkinMgr::Instance().GetPlayerModeIndex());
    if (type != SkinType::Trailing) SetGuns();
    if (type != SkinType::Gun) SetTrails();
    if (avatarContor) avatarContor->PlayAnimation_ChangingRole("ChangingRole");
}

void ShowModeSys::ShowStandControl(SkinType type) {
    for (auto& body : playmodeList) body->SetActive(type == SkinType::PlayBody);
    for (auto& gun : gunList) gun->SetActive(type == SkinType::Gun);
    ControlGunRotate(SkinMgr::Instance().GetGunModeIndex() - 1);
}
void ShowModeSys::ControlGunRotate(int indexId) {
    for (int i = 0; i < gunList.count(); ++i) gunList[i]->GetComponent<GunMoveAni>()->ChoseRotateMode(i == indexId);
}

void ShowModeSys::CreateModeWithLoots(SkinType type, int index) {
    Replace(lootPlayerMode, type == SkinType::Gun ? NewGun(index) : type == SkinType::PlayBody ? NewBody(index) : nullptr);
    if (type == SkinType::Gun) Put(lootPlayerMode, lootParentTrans, {-0.5f, 1, 0}, {-90, 180, 0}, 3);
    if (type == SkinType::PlayBody) Put(lootPlayerMode, lootParentTrans, {}, {0, 180, 0});
}

void GunMoveAni::Awake() {
    offsetVec = Vector3::up * 0.1f;
    rotateVec = Vector3::left * 90;
    scaleMultiple = 1.3f;
    initialPos = transform->position();
    targetPos = initialPos + offsetVec;
    initialScaleVec = transform->localScale() * 2;
    targetScaleVec = initialScaleVec * scaleMultiple;
    transform->localEulerAngles(transform->localEulerAngles() + rotateVec);
    transform->localScale(targetScaleVec);
}

void GunMoveAni::Update() {
    curTime += Time::frameTime();
    if (curTime >= moveTime) {
        curTime = 0;
        targetPos = isChange ? initialPos + offsetVec : initialPos;
        targetScaleVec = isChange ? initialScaleVec * 1.3f : initialScaleVec;
        isChange = !isChange;
    }
    transform->position(Vector3::Lerp(transform->position(), targetPos, curTime / moveTime));
}

void GunMoveAni::ChoseRotateMode(bool chosen) {
    isRotate = chosen;
    transform->localScale(initialScaleVec * (chosen ? 1.3f : 1.f));
    if (!chosen) transform->localEulerAngles({-90, 0, 0});
}

Routine GunMoveAni::LocalScaleContinue() {
    while (transform->localScale().y < 1.3f * 0.95f) {
        corotinueTime += Time::frameTime();
        transform->localScale(Vector3::Lerp(transform->localScale(), initialScaleVec * 1.3f, corotinueTime / totalTime));
        co_await NextFrame();
    }
    transform->localScale(initialScaleVec * 1.3f);
}

}
