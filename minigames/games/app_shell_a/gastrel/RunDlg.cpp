#include "minigames/games/app_shell_a/gastrel/RunDlg.h"
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/app_shell_a/gastrel/PlayerControl.h"
#include "minigames/games/app_shell_a/gastrel/Units.h"
#include "minigames/games/app_shell_a/gastrel/meta/Dialogs.h"
#include "minigames/games/app_shell_a/gastrel/meta/MainLayer.h"

DESCRIBE(GastrelEnter::RunDlg::AdmireType) { VALUES(Good, Greate, Yahoo, Yeah, Prefect) }
DESCRIBE(GastrelEnter::RunDlg, shella::BaseDlg) {
    FIELDS(lLev, lScore, admires, admireAni, addScoreParent, woodRedPacket, woodRedPacketPrice)
    STATE(score)
    STATICS(instance)
    METHODS(Init, BtnClick, PlayAdmire, PlayWoodRedPacket)
}
DESCRIBE(GastrelEnter::FPS, engine::GuiComponent) {
    FIELDS(updateInterval)
    STATE(lastInterval, frames, fps)
}

namespace GastrelEnter {

std::string LevelText() {
    constexpr int Caption = 300001;
    return Dravo::Common::GameSchemeProxy::Lang::Get(Caption).value_or("") + " " + std::to_string(AppData::instance().lv_Id);
}

void RunDlg::OnShow(Value obj) {
    BaseDlg::OnShow(obj);
    Init();
}

void RunDlg::Init() {
    lLev->text(LevelText());
    for (auto& banner : admires) banner->SetActive(false);
    score = 0;
    lScore->text("0");
}

void RunDlg::BtnClick(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "SetBtn" && !GastrelEnter::Instance()->winIsSure()) UIManager::instance->ShowDlg<PauseDlg>();
}

void RunDlg::PlayAdmire(AdmireType admire) {
    shella::ShowOnly(admires, int(admire));
    if (admire == AdmireType::Good) PlaySound(SoundId::good);
    admireAni->Stop();  // else one that soon follows another vanishes with it
    admireAni->Play(admire == AdmireType::Good ? "AdmireEnd" : "Admire");
}

Routine RunDlg::AddScore() {
    AddScorePool::instance->CreateItem(0, addScoreParent);
    PlayWoodRedPacket();
    co_await Seconds(0.4);
    lScore->text(std::to_string(++score));
}

void RunDlg::PlayWoodRedPacket() {
    if (!App::IsShowRedPacket() || woodRedPacketPrice <= 0) return;
    const auto packet = _woodRedPacketPool.empty() ? Instantiate(woodRedPacket, woodRedPacket->parent())
                                                   : _woodRedPacketPool.Take(_woodRedPacketPool.count() - 1);
    const Vector3 at = Camera::main()->WorldToScreenPoint(PlayerControl::instance->moveObj->position());
    LogInfo(Format("screenPos=({:.2f}, {:.2f}, {:.2f})", at.x, at.y, at.z));
    packet->object->SetActive(true);
    const float unit = 1 / packet->GetComponentInParent<Canvas>()->scaleFactor();
    packet->anchoredPosition({(at.x - float(Screen::width) / 2) * unit, at.y * unit});
    Tweens::AnchoredMoveTo(packet, TopMoney::instance->redPacketPosOnButtom, 1).OnComplete([self = Ref(this), packet] {
        self->_woodRedPacketPool.Add(packet);
        packet->object->SetActive(false);
    });
    packet->Find("GameObject/Text")->GetComponent<Text>()->text(std::to_string(woodRedPacketPrice));
}

void FPS::Update() {
    if (Time::framesToPicture()) return;
    ++frames;
    const double now = Time::realTime();
    if (now <= lastInterval + updateInterval) return;
    fps = float(std::exchange(frames, 0) / (now - lastInterval));
    lastInterval = now;
}

void FPS::OnGUI() { Gui::Label({0, 0, 400, 60}, Format("FPS: {:.2f}", fps), {.fontSize = 40, .textColor = Color(1, 0, 0, 1)}); }

}
