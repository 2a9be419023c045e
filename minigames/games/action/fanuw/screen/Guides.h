#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/action/fanuw/GameManager.h"

// Texts over the field, and hints.
namespace tqFaNuwEnter {

// The first level stops time once a thrown weapon is ready, until the player drags one or closes the lesson.
class Tutorial : public Component {
public:
    static Ref<Tutorial> Instance;
    Ref<SceneObject> tutContainer, closeBtn;
    bool isWorking = false;

    void Start() override { StartRoutine(Begin()); }
    void ShowCloseButton() { closeBtn->SetActive(true); }
    void Close();

private:
    Routine Begin();
};

// A text of the screen that stays over its place in the world.
class FloatingText : public Component {
public:
    Ref<Text> floatingText;
    int defaultFontSize = 18;
    Vector2 currentPos;

    void SetText(const std::string& text, Color color, Vector2 worldPos, int fontSize = -1);
    void Update() override { Follow(); }

private:
    void Follow();
};

struct FloatingTextParameter {
    std::string message = "MESSAGE";
    Vector2 localTextOffset{0, 1};
    Color textColor = Color::yellow;
    int fontSize = -1;
};

class FloatingTextManager : public kits::WithInstance<FloatingTextManager> {
public:
    Ref<Template> FloatingText;

    // A size of -1 is the text's own.
    void ShowText(const std::string& message, Vector2 localTextOffset, Color textColor, Vector2 owner, int fontSize = -1);
    void ShowText(const FloatingTextParameter& text, Vector2 owner) {
        ShowText(text.message, text.localTextOffset, text.textColor, owner, text.fontSize);
    }
};

// Asks the player to swipe, once a level, when the camera hasn't moved for a while.
class Helper_Swipe : public Component {
public:
    float cameraLastPos = 0, showHelperIfCameraIdle = 5, lastMoveTime = 0;
    Ref<Transform> cameraMain;
    Ref<SceneObject> helperObj;
    bool isShown = false;

    void Awake() override;
    void Start() override;
    void CheckCamera();
    void DontShowAgain();
};

}
