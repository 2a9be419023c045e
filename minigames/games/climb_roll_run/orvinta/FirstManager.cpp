/*
 * Sets up a level's look and size, and settles its end. Manager starts the work: in Awake it has
 * the pole sized from gezigao, and in Start it turns the level's scene number into a sky and a
 * place for the scenery. FirstManager carries these out and later takes the result through
 * GameOver, which shows it, reports it to the level's root and stops the AI. All of them meet
 * through the game's register, so each must have entered itself before another calls it.
 */
#include "minigames/games/climb_roll_run/orvinta/FirstManager.h"
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/climb_roll_run/orvinta/AIControl.h"
#include "minigames/games/climb_roll_run/orvinta/BallScr.h"
#include "minigames/games/climb_roll_run/orvinta/BanCiControl.h"
#include "minigames/games/climb_roll_run/orvinta/DaoziScr.h"
#include "minigames/games/climb_roll_run/orvinta/Effects.h"
#include "minigames/games/climb_roll_run/orvinta/OrvintaEnter.h"

using namespace engine;

DESCRIBE(Orvinta::Manager, Component) { FIELDS(tiankonghe, changjingInt, gezigao, cicontrol, cicontrol_ai) }
DESCRIBE(Orvinta::FirstManager, Component) {
    FIELDS(tiankonghes, wineff, isgame)
    METHODS(SetTiankong, SetTiankongQiang, ShowLeve, ShowChangjing, ShowWinEff, GameOver)
}
DESCRIBE(Orvinta::GeziInstaned, Component) {
    FIELDS(baifen1, baifen2, baifen3, chugezi, zhongdian, mmatess, gezinum, qibe)
    METHODS(Onset)
}
DESCRIBE(Orvinta::GeziScr, Component) {
    FIELDS(gedan, geshang, baifen1, baifen2, baifen3)
    METHODS(Onset)
}

namespace Orvinta {

void Manager::Awake() {
    // Must come before the next line, because GeziInstaned::Onset reads gezigao through this
    // entry. The pole must have entered itself by then too.
    Game()->kongzhiqi = Ref(this);
    Game()->changezi->Onset();
}

void Manager::Start() {
    int scene = LevelData::Getdata().changjing;
    // Scene 7 gives theme 2 and place 1. A number outside 0 to 8 leaves both fields as the
    // template has them.
    if (scene >= 0 && scene <= 8) {
        tiankonghe = scene / 3;
        changjingInt = scene % 3;
    }
    auto first = Game()->onemanager;
    first->SetTiankong(tiankonghe);
    first->ShowChangjing(tiankonghe, changjingInt);
    first->ShowLeve();
}

// ---- sky, scenery, end ---------------------------------------------------------------------------------------------------------

void FirstManager::Awake() {
    Game()->onemanager = Ref(this);
    wineff->SetActive(false);
}

void FirstManager::SetTiankong(int tiank) { Game()->_prefabs->tiankonghe->GetComponent<Skybox>()->material = tiankonghes[tiank]; }
// The argument is ignored: entry 3 follows the three themes, so tiankonghes needs four materials.
void FirstManager::SetTiankongQiang(int) { SetTiankong(3); }

void FirstManager::ShowLeve() {
    auto word = Dravo::Common::GameSchemeProxy::Lang::Get(7706);
    Game()->_prefabs->levenum->text(word.value_or("") + std::to_string(Game()->leveNum));
}

void FirstManager::ShowChangjing(int num, int num1) {
    auto game = Game();
    const List<Vector4>* places[] = {&game->xuedi, &game->zisechangj, &game->youlechangj};
    if (num < 0 || num > 2) return;
    // The first three numbers are the place and w the turn in degrees. Unlike num, num1 isn't
    // checked here and must be 0 to 2.
    Vector4 p = (*places[num])[num1];
    game->changj->transform->position({p.x, p.y, p.z});
    game->changj->transform->localEulerAngles({0, p.w, 0});
}

void FirstManager::ShowWinEff() {
    wineff->transform->position(Game()->qiuqiu->transform->position());
    wineff->SetActive(true);
}

void FirstManager::GameOver(bool flag) {
    // The flag is set before anything else, so a second result, even one arriving during the
    // report below, changes nothing. OrvintaEnter::EndPlay sets it as well, to keep a closing
    // level from reporting.
    if (std::exchange(isgame, true)) return;
    if (flag) ShowWinEff();
    PlaySound(flag ? SoundType::shengli : SoundType::shibai, transform);
    auto root = Game()->uicontolr;
    if (root && flag) root->Winover();
    else if (root) root->Failover();
    if (auto ai = Game()->aikongzhi) ai->GameOver();  // the host may have closed the level meanwhile
}

// ---- the pole ------------------------------------------------------------------------------------------------------------------

void GeziInstaned::Awake() { Game()->changezi = Ref(this); }

void GeziInstaned::Onset() {
    gezinum = Game()->kongzhiqi->gezigao;
    Vector3 size = qibe->localScale();
    qibe->localScale({size.x, float(gezinum), size.z});
    // The finish lies just under the top: 30 floors put it at 29.52.
    zhongdian->transform->position({0, float(gezinum) - 0.48f, 0});
    float part = 0;
    for (auto& mark : {baifen1, baifen2, baifen3}) {
        // Marks stand at odd heights only, an even one moving up by one. With 30 floors the
        // quarters 7.5, 15 and 22.5 are cut to 7, 15 and 22, and end at 7, 15 and 23.
        int h = int(float(gezinum) * (part += 0.25f));
        Vector3 p = mark->transform->position();
        mark->transform->position({p.x, float(h % 2 ? h : h + 1), p.z});
    }
    // Repeats the texture once a floor. The material is shared, so whatever else uses it changes
    // too.
    mmatess[2]->SetTextureScale("_MainTex", {1, float(gezinum)});
    chugezi->GetComponent<MeshRenderer>()->sharedMaterial(mmatess[2]);
}

void GeziScr::Onset(int num, int baifen) {
    bool odd = num % 2 != 0;
    gedan->object->SetActive(odd);
    geshang->object->SetActive(!odd);
    // Only an odd floor goes on to set the marks. There 1 to 3 shows that mark alone and 0 hides
    // all three; a number outside this range leaves them as they were.
    if (!odd || baifen < 0 || baifen > 3) return;
    int i = 0;
    for (auto& mark : {baifen1, baifen2, baifen3}) mark->object->SetActive(++i == baifen);
}

}
