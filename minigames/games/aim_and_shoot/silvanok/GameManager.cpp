#include "minigames/games/aim_and_shoot/silvanok/GameManager.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/kits/small/Stroke.h"

DESCRIBE(Silvanok::Eventinterface, engine::Component) {
    STATE(isplayno, ismove, iskavro)
    METHODS(Pandun)
}

namespace Silvanok {

constexpr float PixelsPerDegree = 3, TapSlack = 1.5f, LongestTap = 1;
constexpr float QuickTapSlack = 20, QuickTap = 0.25f;  // on glass, most taps slip

const List<Levels>& LevelData::dataList() {
    static const List<Levels> rows{
        {1, 3, 1, {0, -90}},
        {2, 3, 1, {0, 180, 107}},
        {3, 4, 1, {0, 90, -90, -90}},
        {4, 3, 1, {0, -145}},
        {5, 4, 1, {0, -140, -65}},
        {6, 4, 1, {35, -230, -45, -320, -173, -70}},
        {7, 3, 1, {0, -25}},
        {8, 3, 1.23f, {0, 180, -90}},
        {9, 3, 1, {0, 50, -50, 230, -230}},
        {10, 3, 1, {0, 50, -50, 230, -230}},
        {11, 3, 1, {0, 135, 225, 45, -45}},
        {12, 3, 1, {115, 45, 90, 135, 180, 225, 270, 315, 0, 25, 150, -90}},
        {13, 3, 1, {0, 0}},
        {14, 3, 1, {180, 0}},
        {15, 3, 1, {0, -180, 115}},
        {16, 3, 1.23f, {40, -230, -45}},
        {17, 3, 1, {0, -114}},
        {18, 3, 1, {0, -180, -102}},
        {19, 3, 1.23f, {-65, -235, 35}},
        {20, 3, 1, {50, 200, 170, 245}},
        {21, 3, 1, {18, -25}},
        {22, 3, 1, {30, 180}},
        {23, 3, 1, {0, 150, -150}},
        {24, 3, 1, {20, 50}},
        {25, 3, 1, {60, 150, 90}},
        {26, 2, 1, {0, 180, 130}},
        {27, 3, 1, {15, -140, 65}},
        {28, 3, 1, {30, 90}},
        {29, 3, 1, {35, -211, -45, -320, -173, -70}},
        {30, 3, 1, {0}},
        {31, 3, 1, {0, -180, 110}},
        {32, 2, 1, {0, -114}},
        {33, 4, 1, {0, -211, -45, -320, -173}},
        {34, 4, 1, {0, -114, 0}},
        {35, 3, 1, {0, 200}},
        {36, 3, 1, {0, 200}},
        {37, 3, 1, {200, 0}},
        {38, 3, 1, {200, 0}},
        {39, 3, 1, {0, 200}},
        {40, 3, 1, {30, 30}},
        {41, 3, 1, {30, 30}},
        {42, 3, 1, {60, 0}},
        {43, 3, 1, {60, 150}},
        {44, 3, 1, {60, 150}},
        {45, 3, 1, {60, 150}},
        {46, 3, 1, {150, 60}},
        {47, 3, 1, {150, 60}},
        {48, 3, 1, {150, 60}},
    };
    return rows;
}

void GameManager::StarGame() {
    gametype = true;
    Playerscr.clear();
    Renzhiscr.clear();
}

void GameManager::OnHideTishi() {
    if (isshi) isshi->OnHide();
}
void GameManager::StartRotate() {
    for (auto& one : Playerscr) one->StartRotate();
}
void GameManager::RotateControl(float num) {
    for (auto& one : Playerscr) one->RotatePlay(num);
}

void GameManager::Kavro() {
    --jiannum;
    jianscr->ShowJian();
    for (auto step : {&Player::Zhankai, &Player::Kavro, &Player::HideZhu})  // all guards are up before the first arrow is traced
        for (auto& one : Playerscr) (*one.*step)();
    RotateControl(0);
}

void GameManager::KavroOver() {
    for (auto& one : Playerscr) {
        one->ShowZhu();
        one->HideZhankai();
    }
}

void GameManager::Judge(bool last) {
    using std::ranges::any_of;
    if (!gametype) return;
    bool lost =
        any_of(Playerscr, [](auto& one) { return one->isplayer && one->isdie; }) || any_of(Renzhiscr, [](auto& one) { return one->isdie; });
    bool won = !lost && !any_of(Playerscr, [](auto& one) { return !one->isplayer && !one->isdie; });
    if (lost) LogInfo(last ? "游戏失败22" : "游戏失败11");
    else if (won) LogInfo(last ? "游戏胜利22" : "游戏胜利11");
    else if (jiannum > 0) return;
    else if (last) LogInfo("箭用完了失败------------");
    else {
        LogInfo("箭用完了  ---还没有失败------------");
        return SoundManager::Ins()->OverOver();
    }
    gametype = false;  // before the host hears of it: it may open the next level at once
    auto root = leveinter;
    won ? root->Winover() : root->Failover();
}

void Eventinterface::OnPointerDown(PointerEvent& event) {
    if (!Game().gametype || isplayno || Game().Playerscr.empty()) return;  // an arena that is still empty would count as won
    Game().StartRotate();
    ismove = true;
    isXnum = event.position.x;
    startime = Time::playTime();
    Game().OnHideTishi();
}

void Eventinterface::Update() {
    if (ismove && !iskavro && Game().gametype) Game().RotateControl((isXnum - Input::pointerPosition().x) / PixelsPerDegree);
}

void Eventinterface::OnPointerUp(PointerEvent& event) {
    if (!Game().gametype || !std::exchange(ismove, false) || iskavro || kits::GivesWay()) return;
    const float held = float(Time::playTime() - startime);
    const bool quick = held <= QuickTap;
    if (held >= LongestTap || std::fabs(isXnum - event.position.x) >= (quick ? QuickTapSlack : TapSlack) || Game().jiannum <= 0) return;
    iskavro = true;
    if (quick) Game().RotateControl(0);  // its slip has turned them
    Game().Kavro();
    CancelCalls("Pandun");  // of a shot that a death has ended early
    CallLater("Pandun", 1);
}

void Eventinterface::Pandun() {
    iskavro = false;
    Game().KavroOver();
    Game().JudgeEnd();
}

}
