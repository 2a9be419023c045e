#include "minigames/games/casual/kemyamblor/Giants.h"
#include "engine/data/text.h"
#include "engine/device/haptics.h"
#include "engine/math/random.h"

using namespace engine;

DESCRIBE(KemYamblor::KemYamblor::TTStateEnum) { VALUES(Default, Walk, Die) }
DESCRIBE(KemYamblor::KemYamblor::TaiTanController, Component) {
    FIELDS(BloodVolume, kjBV, moveSpeed, penjian, bloodVolumeSlider, uiManage, lvManage)
    STATE(defultBV, bloodVolume, StartEnum, animator, audio, taitanPenZhuang, userLevel, peoples, target)
    METHODS(OnCollider, OnDie)
}
DESCRIBE(KemYamblor::KemYamblor::TaiTanCollider, Component) { FIELDS(taiTan) }
DESCRIBE(KemYamblor::KemYamblor::TaiTanXueTiao, Component) { FIELDS(Player, ChangeScale, ScaleRatio) }
DESCRIBE(KemYamblor::KemYamblor::OffScreenMarker, Component) { FIELDS(arrow) }
DESCRIBE(KemYamblor::KemYamblor::PeoPleController, Component) {
    FIELDS(speed)
    STATE(help, animation, pos, isDie)
    METHODS(Die)
}
DESCRIBE(KemYamblor::KemYamblor::JianZhuController, Component) {
    FIELDS(bCanShatter)
    STATE(shatterTool)
}
DESCRIBE(KemYamblor::KemYamblor::HarmAddQiQiu, Component) { FIELDS(texiao) }

namespace KemYamblor::KemYamblor {

// ---- giants --------------------------------------------------------------------------------------------------------------------

void TaiTanController::Start() {
    if (!uiManage) uiManage = PlayingUIManage::Instance;
    if (!lvManage) lvManage = LevelEnter::Instance;
    userLevel = lvManage->LevelId;
    transform->localScale(Vector3::zero);
    const float s = Random::Range(1.f, 1.2f);
    defultBV = bloodVolume = BloodVolume = s * BloodVolume * float(userLevel) + 100 * float(userLevel);
    if (kjBV > 0) kjBV = defultBV / 2;
    Tweens::ScaleTo(transform, s, 5);
    animator = GetComponentInChildren<Animator>();
    audio = GetComponent<AudioSource>();
    peoples = transform->parent()->parent()->Find("XiaoRen");
    taitanPenZhuang = GetComponentsInChildren<SphereCollider>();
    ShowHealth();
}

void TaiTanController::ShowHealth() {
    bloodVolumeSlider->fillAmount(bloodVolume / defultBV);
    bloodVolumeSlider->transform->parent()->Find("Text")->GetComponent<Text>()->text(Format("{}/{}", int(bloodVolume), int(defultBV)));
}

void TaiTanController::Update() {
    animator->SetBool("Walks", false);  // unless it has somewhere to go
    if (peoples->childCount() == 0) return;
    if (!target) target = peoples->child(Random::Range(0, peoples->childCount()))->GetComponent<PeoPleController>();
    if (Vector3::Distance(target->transform->position(), transform->position()) <= 5) return target->Die();
    if (!dead()) Move();
}

void TaiTanController::Move() {
    animator->SetBool("Walks", true);
    static const std::pair<const char*, float> gaits[] = {{"走", 12}, {"跳", 8}, {"爬", 5}};
    const Vector3 way = target->transform->position() - transform->position();
    transform->forward(Vector3::Lerp(transform->forward(), way, Time::frameTime()));
    moveSpeed = 0;
    for (auto& [state, speed] : gaits)
        if (animator->CurrentState().IsName(state)) moveSpeed = speed;
    StartEnum = moveSpeed > 0 ? TTStateEnum::Walk : TTStateEnum::Default;
    transform->Translate(Vector3::forward * (moveSpeed * Time::frameTime()));
}

void TaiTanController::OnCollider(Ref<SceneObject> childObj, Ref<SceneObject> other) {
    if (dead()) return;
    if (other->tag == "tag3" && StartEnum == TTStateEnum::Walk) animator->Play(Random::Range(0, 2) ? "捶地" : "踩踏");
    if (other->tag != "tag2") return;
    const float harm = float(ToNumber(other->name()).value_or(0));  // a bullet is called by its damage
    if (kjBV >= 0) {
        // Used up exactly, it still breaks at the next hit.
        if ((kjBV -= harm) < 0) BreakArmour();
        return;
    }
    bloodVolume -= harm;
    React(childObj->name());
    ShowHealth();
    OnDie();
}

// The holder has the pieces of the armour, hidden, and then the whole one.
void TaiTanController::BreakArmour() {
    kjBV = -0.1f;
    auto holder = transform->child(1)->child(5), broken = holder->child(0);
    broken->object->SetActive(true);
    for (auto& piece : broken->children()) {
        piece->object->AddComponent<RigidBody>();
        Destroy(piece->object, 8);
        Destroy(piece->object->AddComponent<BoxCollider>(), 0.2f);
    }
    broken->SetParent(transform->parent()->parent());
    holder->child(0)->object->SetActive(false);
    audio->Play();
    if (StartEnum == TTStateEnum::Walk) animator->Play("受击");
}

void TaiTanController::React(const std::string& part) {
    enum { Head, Arm, Leg };
    static const std::map<std::string, int> kinds = {{"Bip001 Head", Head},     {"Bip001 L UpperArm", Arm}, {"Bip001 R UpperArm", Arm},
                                                     {"Bip001 L Forearm", Arm}, {"Bip001 R Forearm", Arm},  {"Bip001 L Hand", Arm},
                                                     {"Bip001 R Hand", Arm},    {"Bip001 L Thigh", Leg},    {"Bip001 R Thigh", Leg},
                                                     {"Bip001 L Calf", Leg},    {"Bip001 R Calf", Leg}};
    const bool walks = StartEnum == TTStateEnum::Walk;
    auto kind = kinds.find(part);
    if (kind == kinds.end()) return;
    if (kind->second == Head) {
        if (!walks || Random::Range(0, 10) <= 6) return;
        animator->Play("后起");
        Haptics::PlayPreset(HapticPreset::MediumImpact);
    } else {
        if (Random::Range(0, 10) <= 7) return;
        if (walks) animator->Play("受击");
    }
    uiManage->OnMingzhong(kind->second);
    audio->Play();
}

void TaiTanController::OnDie() {
    if (bloodVolume >= 0) return;
    StartEnum = TTStateEnum::Die;
    for (auto& part : taitanPenZhuang) Destroy(part);
    taitanPenZhuang.clear();
    transform->SetParent(transform->parent()->parent());  // the level counts the others
    auto bar = bloodVolumeSlider->transform->parent()->parent();
    bar->GetComponent<OffScreenMarker>()->enabled(false);
    bar->object->SetActive(false);
    animator->Play("趴");
}

void TaiTanCollider::Start() {
    object->tag = "tag1";
    if (!taiTan) taiTan = GetComponentInParent<TaiTanController>();
}
void TaiTanCollider::OnCollisionEnter(const Collision& c) {
    if (c.collider->object->tag == "tag3") taiTan->OnCollider(object, c.collider->object);
}

// ---- what hangs above a giant --------------------------------------------------------------------------------------------------

void TaiTanXueTiao::Update() {
    if (!Player) Player = LevelEnter::Instance->gameCamera->transform;
    const Vector3 way = transform->position() - Player->position();
    transform->forward(way);
    if (ChangeScale) transform->localScale(Vector3::one * (ScaleRatio * way.length() * 0.0005f));
}

void OffScreenMarker::LateUpdate() {
    auto level = LevelEnter::Instance;
    if (!level || !level->UIManage) return;
    if (!shown_) shown_ = Instantiate(arrow, level->UIManage->transform);
    const Vector3 at = level->gameCamera->WorldToViewportPoint(transform->position());
    Vector2 off = (Vector2(at) - Vector2(0.5f, 0.5f)) * (at.z < 0 ? -1.f : 1.f);
    const float edge = std::max(std::abs(off.x), std::abs(off.y));
    shown_->SetActive(at.z < 0 || edge > 0.5f);
    if (!shown_->activeSelf()) return;
    off *= 0.45f / std::max(edge, 0.001f);
    auto place = As<RectTransform>(shown_->transform);
    place->anchoredPosition(off * As<RectTransform>(level->UIManage->transform)->rect().size());
    place->localEulerAngles({0, 0, Vector2::SignedAngle(Vector2::right, off)});
}
void OffScreenMarker::OnDisable() { Destroy(std::exchange(shown_, nullptr)); }

// ---- little people -------------------------------------------------------------------------------------------------------------

void PeoPleController::Start() {
    pos = transform->position();
    help = transform->child(2)->object;
    animation = GetComponentInChildren<Animation>();
    animation->Play("People_Walk");
    Walk();
    help->SetActive(true);
    if (Random::Range(0, 2)) {
        moveAnim.Kill();
        speed = 0;
        animation->Play("People_Jinxia");
    } else {
        animation->Play("People_Run");
        speed = 3;
    }
}

void PeoPleController::Walk() {
    moveAnim.Kill();
    if (speed <= 0) return;
    const int z = Random::Range(-15, 15), x = Random::Range(-15, 15);
    const Vector3 goal = pos + Vector3(float(x), 0, float(z));
    if (goal != transform->position()) transform->LookAt(goal);
    moveAnim = Tweens::MoveTo(transform, goal, speed).SetSpeedBased().SetEase(Ease::Linear).OnComplete({this, &PeoPleController::Walk});
}

void PeoPleController::Update() { help->transform->rotation(Quaternion::identity); }

void PeoPleController::OnCollisionEnter(const Collision& c) {
    const std::string& tag = c.collider->object->tag;
    if (tag == "tag1" || tag == "tag2" || tag == "Untagged" || tag.empty()) Die();
    else if (moveAnim) Walk();
}

void PeoPleController::Die() {
    if (std::exchange(isDie, true)) return;
    moveAnim.Kill();
    animation->Play("People_Die");
    help->SetActive(false);
    transform->SetParent(transform->parent()->parent());  // the level counts the others
    Destroy(object, 3);
}

void PeoPleController::Cheer() {
    moveAnim.Kill();
    animation->Play("People_Cheer");
    help->SetActive(false);
}

// ---- buildings -----------------------------------------------------------------------------------------------------------------

void JianZhuController::Awake() {
    if (!bCanShatter) return;
    shatterTool = object->AddComponent<kits::MeshShatter>();
    shatterTool->cuts = 5;
    shatterTool->generationLimit = 6;
    shatterTool->cutColor = Color::white;
    shatterTool->cutArea = {0.9f, 0.9f, 0.1f, 0.1f};
}
void JianZhuController::Start() {
    if (GetComponent<MeshCollider>()) return;
    if (auto other = GetComponent<Collider>()) DestroyNow(other);
    object->AddComponent<MeshCollider>()->convex(true);
}
void JianZhuController::OnCollisionEnter(const Collision& c) {
    const std::string& tag = c.collider->object->tag;
    if (!bCanShatter || (tag != "tag1" && tag != "tag2")) return;
    bCanShatter = false;
    if (auto crack = GetComponentInParent<AudioSource>()) crack->Play();
    shatterTool->Shatter(c.contacts[0].point);
}

// ---- the balloon ---------------------------------------------------------------------------------------------------------------

void HarmAddQiQiu::OnEnable() {
    transform->localPosition({});
    transform->localScale(Vector3::one);
    object->layer = LayerByName("L12");
    const float wait = float(Random::Range(10, 20));
    w1 = Tweens::ScaleTo(transform, 88, 3).SetDelay(wait);
    w2 = Tweens::LocalMoveY(transform, 100, 2).SetSpeedBased().SetDelay(wait);
}
void HarmAddQiQiu::OnDisable() {
    w1.Kill();
    w2.Kill();
}

void HarmAddQiQiu::OnCollisionEnter(const Collision& c) {
    if (c.collider->object->tag != "tag2") return;
    auto level = LevelEnter::Instance;
    auto burst = Instantiate(texiao, level->ObjectRoot);
    burst->transform->position(transform->position());
    Destroy(burst, 2);
    level->HarmAddNumber = Random::Range(1.1f, 3.f);
    auto text = level->UIManage->HarmAdd;
    text->text(Format("x{:.1f}", level->HarmAddNumber));
    text->transform->parent()->object->SetActive(true);
    object->SetActive(false);
}

}
