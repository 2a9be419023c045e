#pragma once
#include "engine/ui/controls/gui.h"
#include "engine/ui/graphic.h"
#include "minigames/games/app_shell_a/gastrel/GastrelEnter.h"

namespace GastrelEnter {

// The screen of a run: its level, the tiles gathered, and praise.
class RunDlg : public MonoSingleton<RunDlg, BaseDlg> {
public:
    enum class AdmireType { Good, Greate, Yahoo, Yeah, Prefect };  // the last has no banner

    Ref<Text> lLev, lScore;
    List<Ref<SceneObject>> admires;
    Ref<Animation> admireAni;
    Ref<Transform> addScoreParent;
    Ref<RectTransform> woodRedPacket;  // flies from the runner to the top bar with each tile
    int score = 0, woodRedPacketPrice = 1;

    void OnShow(Value obj) override;
    void Init();
    void BtnClick(Ref<SceneObject> btn);
    void PlayAdmire(AdmireType admire);
    Routine AddScore();
    void PlayWoodRedPacket();

private:
    List<Ref<RectTransform>> _woodRedPacketPool;  // idle ones
};

// Shows a developer the frames of a second, where a template has it.
class FPS : public GuiComponent {
public:
    float updateInterval = 0.5f;
    double lastInterval = 0;  // when it last counted them
    int frames = 0;           // since then
    float fps = 0;

    void Start() override {
        lastInterval = Time::realTime();
        frames = 0;
    }
    void Update() override;
    void OnGUI() override;
};

std::string LevelText();  // "Level 3", in the host's language

}
