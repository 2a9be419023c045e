#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/casual/fatormelix/Feedback.h"

namespace tqFaTormelixEnter {

enum class DialogType { Pause = 1, Complete = 8 };
enum class DialogShow {
    DONT_SHOW_IF_OTHERS_SHOWING,
    REPLACE_ALL,
    REPLACE_CURRENT,
    INACTIVE_CURRENT,  // it comes back when this one closes
    OVER_CURRENT,
    SHOW_INACTIVE,  // such a one
};

// A screen that opens over the game, and the dim sheet behind it.
class Dialog : public Component {
public:
    static inline Callback<void()> askForAdverts;  // no service is bound

    Ref<Animator> anim;  // its clips for "show" and "close" call OnShown and OnClosed at their ends
    Ref<Image> overlay;
    Event<Ref<Dialog>> onDialogOpened, onDialogClosed;
    bool enableAd = true, enableEscape = true;
    DialogType dialogType = DialogType::Pause;
    bool isShowing = false;

    void Awake() override;
    void Start() override;
    void Update() override;

    void Show();
    void Close();
    void Hide();
    bool IsShowing() const { return isShowing; }
    virtual void CloseDialog();  // its close button, and the phone's back key
    void OnShown();
    void OnClosed();

private:
    void Fade(float alpha);
};

class PauseDialog : public Dialog {
public:
    Ref<Toggle> music, sound;

    void Start() override;
    void MenuClick();
    void GotoMenu() { MenuClick(); }
    void ContinueClick();
    void ReplayClick();
    void OnToggleChanged(bool) { PlayButtonSound(); }
    void CloseDialog() override { ContinueClick(); }

private:
    void Leave();  // time runs again, the settings are kept
};

// Stars and score of a level. The host shows the result itself, so nothing opens it.
class CompleteDialog : public Dialog {
public:
    Ref<Animator> starsAnim, scoreAnim;
    Ref<Text> scoreText;
    Ref<SceneObject> complete, fail;
    int numStars = 0, score = 0;
    bool isWin = false;

    void Start() override;

private:
    Routine ShowStars();
    Routine CountUp();
};

// The open dialogs, one in front.
class DialogController : public kits::WithInstance<DialogController> {
public:
    Ref<Dialog> current;
    List<Ref<Template>> baseDialogs;  // by type
    List<Ref<Dialog>> dialogs;        // the oldest first

    void ShowDialog(DialogType type, DialogShow option) { ShowDialog(GetDialog(type), option); }
    void ShowDialog(Ref<Dialog> dialog, DialogShow option);
    Ref<Dialog> GetDialog(DialogType type);
    bool IsDialogShowing() const { return bool(current); }
    bool IsDialogShowing(DialogType type) const;
    void CloseCurrentDialog();
    void CloseDialog(DialogType type);

private:
    void OnOpened(Ref<Dialog> dialog) { current = dialog; }
    void OnClosed(Ref<Dialog> dialog);
};

// Records of achievements, which nothing reads yet.
struct Reward {
    int type = 0, number = 0;
    bool received = false;
};
struct Achievement {
    int id = 0;
    std::string description;
    Ref<Sprite> icon;
    bool isUnlocked = false;
    int type = 0, totalStep = 0, currentStep = 0;
    Reward reward;
};

}
