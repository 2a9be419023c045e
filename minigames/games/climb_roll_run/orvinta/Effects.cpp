/*
 * Drives the short-lived effects, the hints of the first levels and the progress bar. Knife pieces
 * destroy themselves after their second, whereas a spark only goes inactive, which returns it to
 * the pool in PrefabsScr. The hints and the bar enter themselves in the game's register in Awake,
 * so that others can reach them.
 */
#include "minigames/games/climb_roll_run/orvinta/Effects.h"
#include "engine/draw/renderer.h"
#include "minigames/games/climb_roll_run/orvinta/OrvintaEnter.h"

using namespace engine;

DESCRIBE(Orvinta::DaoEff, Component) { METHODS(OnShow, Hide) }
DESCRIBE(Orvinta::HuaEffScr, Component) { FIELDS(batime, batimezon, daojianju, isdon) }
DESCRIBE(Orvinta::TishiScr, Component) {
    FIELDS(tishi1, tishi2)
    METHODS(HideTishi)
}
DESCRIBE(Orvinta::JingDuTiao, Component) {
    FIELDS(tiao)
    METHODS(ShowJindu)
}
DESCRIBE(Orvinta::SoundType) { VALUES(badao, charu, chaban, qiangtan, tanqi, zhaqiu, shengli, shibai) }
DESCRIBE(Orvinta::SoundManager, kits::SoundPlayer) {
    STATICS(_ins)
    VIEWS(Ins)
    METHODS(PlaySoundByType)
}

namespace Orvinta {

void DaoEff::OnShow(Ref<Material> caizhiqiu) {
    for (auto& c : transform->children())
        if (auto r = c->GetComponent<MeshRenderer>()) r->sharedMaterial(caizhiqiu);
    CallLater("Hide", 1);
}
void DaoEff::Hide() {
    object->SetActive(false);
    Destroy(object);
}

void HuaEffScr::OnEnable() {
    batime = 0;
    isdon = true;
}
void HuaEffScr::Update() {
    // The clock advances only while isdon is set, and at triple speed: it passes 1 after a third
    // of a second. OnEnable restarts it when the pool shows the spark again.
    if (!isdon || (batime += 3 * Time::frameTime()) <= batimezon) return;
    isdon = false;
    batime = 0;
    object->SetActive(false);
}

void TishiScr::Awake() { Game()->tishi = Ref(this); }
void TishiScr::Start() {
    auto entry = OrvintaEnter::Instance();
    // Passing true also finds texts on inactive objects, so both hints get their words whichever
    // is hidden.
    tishi1->GetComponentInChildren<Text>(true)->text(entry->prompt1);
    tishi2->GetComponentInChildren<Text>(true)->text(entry->prompt2);
    int level = Game()->leveNum;
    if (level > 3) return HideTishi();
    tishi1->SetActive(level == 1);
    tishi2->SetActive(level != 1);
}
void TishiScr::HideTishi() { object->SetActive(false); }

void JingDuTiao::Awake() { Game()->jindu = Ref(this); }
void JingDuTiao::Start() { ShowJindu(0); }
void JingDuTiao::ShowJindu(float indu) { tiao->fillAmount(indu); }

}
