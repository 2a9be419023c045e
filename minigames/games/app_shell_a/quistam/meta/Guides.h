#pragma once
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"

namespace QuistamEnter {

// The dark mask of the guides, with their fingers.
class GuideMaskDlg : public MonoSingleton<GuideMaskDlg, BaseDlg> {
public:
    Ref<SceneObject> guideMask, guideMoveFinger, guideFinger;
};

// Darkens the main screen but for one control, until the player has used it. Each shows once.
class BaseGuide : public Component {
public:
    GuideId id{}, lastId{};  // lastId: the guide before it
    Ref<SceneObject> backGround, target, target2;

    virtual void Disable();
    virtual void OnClickListener();
    virtual void OnTriggerGuide(GuideId guideId);
    virtual void ShowGuide();
    void OnEnable() override;
    void OnDisable() override;

protected:
    struct Look {
        EventKey event;
        Vector2 finger;      // where it points, from the control
        bool moves = false;  // it is the moving one
    };
    virtual Look look() const = 0;
    bool due() const;

private:
    Routine ListenerTargetMove();
    Ref<SceneObject> finger() const;
    Ref<Transform> lastTargetRoot;
    RoutineHandle showing_;
    bool shown_ = false;
};

class GuideBuyTankBtn : public BaseGuide {
public:
    void Show();
    void OnEnable() override;

protected:
    Look look() const override { return {EventKey::GuideBuyTankBtn, {57, 0}}; }
};

class GuideStartBtn : public BaseGuide {
public:
    void OnEnable() override;

protected:
    Look look() const override { return {EventKey::GuideStartBtn, {25, -20}}; }
};

// Is over with the first merge, however that came about.
class GuideSynthesisTank : public BaseGuide {
public:
    void Update() override;

protected:
    Look look() const override { return {EventKey::GuideSynthesisTank, {-140, -50}, true}; }

private:
    bool isEnd = true;
};

}
