#include "minigames/games/casual/tqmossivar/GetScore.h"
#include "engine/animation/tween.h"
#include "minigames/games/casual/tqmossivar/Canvasmanager.h"
#include "minigames/games/casual/tqmossivar/Monster.h"
#include "minigames/games/casual/tqmossivar/PlayerMove.h"
#include "minigames/games/casual/tqmossivar/TQMossivarEnter.h"

using namespace engine;

DESCRIBE(TQMossivar::Weapons::weaponlevel) { VALUES(Bullet, Grapeshot, Darts, SpikyBall, Grenade, Bomb, Gun, Gasoline) }
DESCRIBE(TQMossivar::Weapons, Component) {
    STATICS(WeaponCanDownList, WeaponTypeList, nweaponcount)
    METHODS(Checkweapon, GetWeaponLevel)
}
DESCRIBE(TQMossivar::LevelManager, Component) { METHODS(ClearWeapon) }
DESCRIBE(TQMossivar::GetScore, Component) {
    STATE(fExp, nBullet, nGrapeshot, nDarts, nSpikyBall, nGrenade, nBomb, nGun, nGasoline, fprogress, weaponNum)
    METHODS(GetBtn)
}
DESCRIBE(TQMossivar::LightPlus, Component) {
    FIELDS(transNum)
    METHODS(PlusEffect)
}
DESCRIBE(TQMossivar::ProgressBar, Component) {}
DESCRIBE(TQMossivar::LevelProgress, Component) {
    STATE(fBosslife, fcurlife, tempoint)
    METHODS(CloseView)
}

namespace TQMossivar {

const WeaponKind* KindOf(const std::string& tag) {
    return tag.size() == 4 && tag.starts_with("tag") && tag[3] >= '1' && tag[3] <= '8' ? &weaponKinds[tag[3] - '1'] : nullptr;
}

void Weapons::Awake() {
    Game()->weapons = Ref(this);
    for (auto& kind : weaponKinds) WeaponCanDownList[kind.size] = EnumName(weaponlevel(&kind - weaponKinds));
}
void Weapons::Start() {
    WeaponTypeList.clear();
    for (auto& group : transform->children()) WeaponTypeList[group->name()] = 1;
    nweaponcount = transform->childCount();
    Game()->canvasmanager->AttackButton();
}
int Weapons::Checkweapon(int i) const {
    auto* kind = KindOf(transform->child(i)->object->tag);
    return kind ? int(kind - weaponKinds) : i;
}
int Weapons::GetWeaponLevel(int i) const {
    const std::string name = transform->child(i)->name();
    for (int kind = i; kind <= int(weaponlevel::Gun); ++kind)
        if (EnumName(weaponlevel(kind)) == name) return kind;
    return 0;
}

// ---- counting --------------------------------------------------------------------------------------------------------------------

int& GetScore::Count(const WeaponKind& kind) {
    int* counts[] = {&nBullet, &nGrapeshot, &nDarts, &nSpikyBall, &nGrenade, &nBomb, &nGun, &nGasoline};
    return *counts[&kind - weaponKinds];
}

void GetScore::OnTriggerEnter(Ref<Collider> other) {
    ++weaponNum;
    auto* kind = KindOf(other->object->tag);
    if (!kind) return;
    ++Count(*kind);
    fExp += float(kind->value);
    fprogress += float(kind->value);
    Game()->lightPlus->PlusEffect(float(kind->value));
    SoundManager::Ins()->PlaySoundByType(SoundType::colcommon);
}

// One growth a frame. The first frame only raises the level to 1.
void GetScore::Update() {
    auto hole = Game()->playerMove;
    const float needed = hole->fPlayerLevel * 10;
    if (fExp < needed) return;
    if (needed == 0) {
        hole->fPlayerLevel = 1;
        return;
    }
    fExp -= needed;
    hole->PlayerLevelUp();
}

void GetScore::GetBtn() {
    auto buttons = Game()->canvasmanager->AttackBtn;
    for (int i = 0; i < LevelData::GetData().nWeaponCount; ++i) {
        auto button = buttons->child(i);
        auto* kind = KindOf(button->object->tag);
        if (!kind) continue;
        if (Count(*kind) > 0) Game()->noBullet = false;
        else LogInfo(kind->none);
        button->GetComponentInChildren<WeaponAtk>(true)->ShowCount(Count(*kind));
    }
}

// ---- what the screen shows of it -------------------------------------------------------------------------------------------------

void LightPlus::PlusEffect(float value) {
    if (shown_ >= TheEdition().mostNumbers) return;
    ++shown_;
    auto number = Instantiate(transNum->object, transform)->transform;
    number->GetComponent<Text>()->text(Format("+ {:.0f}", value));
    number->object->SetActive(true);
    Tweens::LocalMoveY(number, -number->localPosition().y, 0.4f).OnComplete([number, layer = Ref(this)] {
        --layer->shown_;
        Destroy(number->object);
    });
}

void ProgressBar::Update() {
    const float needed = Game()->playerMove->fPlayerLevel * 10;
    GetComponent<Image>()->fillAmount(needed > 0 ? Game()->getScore->fExp / needed : 0);
}

void LevelProgress::Start() {
    const Levels level = LevelData::GetData();
    tempoint = transform->child(1)->localPosition();
    fBosslife = float(level.nBossLife);
    transform->child(2)->child(0)->GetComponent<Text>()->text(Format(" {} ", level.nLevelID));
    Show(0);
}
void LevelProgress::Update() {
    if (!Game()->playerMove->StartMove) return;
    fcurlife = Game()->getScore->fprogress;
    transform->child(1)->child(0)->GetComponent<Text>()->text(Format(" {} ", fcurlife));
    Show(std::min(fcurlife / fBosslife, 1.f));
}
void LevelProgress::Show(float share) {
    transform->child(0)->child(0)->GetComponent<Image>()->fillAmount(share);
    transform->child(1)->localPosition({tempoint.x + std::fabs(tempoint.x) * 2 * share, tempoint.y, tempoint.z});
}

}
