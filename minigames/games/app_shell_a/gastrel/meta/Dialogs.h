#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/app_shell_a/gastrel/GastrelEnter.h"

// The dialogs over the main screen and over a run.
namespace GastrelEnter {

// Holds a run back while a dialog lies over it.
class RunHold {
public:
    void Hold();
    void Release();  // it goes on only when it ran before

private:
    bool isResetGameStart = false;
};

// Three switches: music, sound effects, vibration.
class SetDlg : public BaseDlg {
public:
    List<Ref<SceneObject>> infos;  // three for each switch: shown while it is off, while it is on, and its knob
    List<Ref<Image>> img1;         // the switches' backgrounds,
    List<Ref<Sprite>> img2;        // off and on
    Ref<Animation> anim;

    void OnShow(Value obj) override;
    void OnHide() override;
    void BtnClickList(Ref<SceneObject> btn);
    void FreshInfo();
    void ActMove(int id, bool isToRight);  // the knob of this index

private:
    RunHold hold_;
};

class PauseDlg : public BaseDlg {
public:
    Ref<Animation> anim;
    void OnShow(Value obj) override;
    void OnHide() override;
    void BtnClickList(Ref<SceneObject> btn);
};

// Nothing opens the following four.
class ReviveDlg : public BaseDlg {
public:
    Ref<Animation> anim;
    Ref<SceneObject> btnExit;  // comes after a while
    void OnShow(Value obj) override;
    void OnHide() override;
    void BtnClickList(Ref<SceneObject> btn);

private:
    Routine ShowExit();
};

class ResultDlg : public BaseDlg {
public:
    Ref<Text> lLev, lHome, lNext, lRetry, lHomeF, lComplete, lFailure;
    Ref<SceneObject> winInfo, failInfo, Light;
    List<Ref<SceneObject>> playerList;  // the sad character, for each skin

    void OnShow(Value obj) override;
    void OnHide() override;
    void OnClickList(Ref<SceneObject> btn);
};

class StopDlg : public BaseDlg {
public:
    void BtnClick(Ref<SceneObject>) { PlaySound(SoundId::UIBtn); }
};

class RedPacketAwardDlg : public BaseDlg {
public:
    void OnShow(Value obj) override;
    void OnHide() override;
    void BtnClickList(Ref<SceneObject> btn);

private:
    RunHold hold_;
};

// A button that only clicks.
class ChooseItem : public Component {
public:
    void BtnClick(Ref<SceneObject>) { PlaySound(SoundId::UIBtn); }
};

// All free boards are used up.
class FullTankDlg : public BaseDlg {
public:
    Ref<Animation> anim;
    void BtnClickList(Ref<SceneObject> btn);
};

}
