#pragma once
#include "engine/animation/clip.h"
#include "engine/ui/graphic.h"

namespace Dravo::UI {
class SpriteSwitcher;
}

// Short scenes that a battle stops for.
namespace Dravo::Battle {
using namespace engine;

class BattleInput;
class BattlePlayer;

// The root of a cut-scene's template. Unless an heir listens for taps, the battle hears none while it plays.
class BattleCutscene : public Component {
public:
    Ref<BattlePlayer> player;
    bool signaled = false;  // a tap waits to be taken
    bool isPlaying = false;

    void Awake() override;
    virtual void Play();
    virtual bool IsPlaying();
    virtual void Stop();
    virtual void CaptureInput(Ref<BattleInput> input);
    virtual void ReleaseInput(Ref<BattleInput> input);
    void LocalizeText();

protected:
    bool TakeSignal(bool reset);
    Routine Animate(Ref<AnimationClip> clip);
};

// Lines that are typed letter by letter; a tap completes one, or goes on to the next.
class BattleCutsceneDialog : public BattleCutscene {
public:
    struct Shot {
        Ref<AnimationClip> fadeIn, fadeOut;
        List<Ref<Text>> scripts;
        List<Ref<SceneObject>> selection;  // by line: a choice that it waits for
    };

    bool report = true;   // scripts hear of each line
    float textSpeed = 0;  // seconds a letter
    float autoNext = 0;   // seconds that a whole line stands
    Ref<Image> nextButton;
    List<Shot> shotList;

    void OnDestroy() override { StopListening(); }
    void Play() override;
    bool IsPlaying() override;
    void Stop() override;
    void CaptureInput(Ref<BattleInput> input) override;
    void ReleaseInput(Ref<BattleInput> input) override;
    bool CheckInput(bool reset);
    void Signal();
    bool OnClick(Vector2 point);
    void OnSelect() override;
    Routine PlayWork();
    Routine PlayShot(Shot shot);
    Routine PlayAnimation(Ref<AnimationClip> clip);
    Routine ShowTextOneByOne(Ref<Text> text);
    Routine WaitForAutoNext();
    Routine WaitForSelection(Ref<SceneObject> selection);

private:
    void StopListening();
    Ref<BattleInput> listeningTo;  // by itself, apart from any capture
};

// Texts that fade in, flow in or are typed, one after the other.
class BattleCutsceneNarration : public BattleCutscene {
public:
    enum class AnimationStyle { FadeIn = 1, Flow = 2, Type = 4 };  // bits; the lowest counts
    struct Script {
        AnimationStyle style{};
        Ref<Text> txt;
        bool needClick = false;
    };
    struct Shot {
        List<Script> scripts;
    };

    bool report = true;
    Curve posy, alpha;  // over seconds
    float textSpeed = 0;
    float autoNext = 0;  // the longest wait for a tap
    float waitTime = 0;  // after the last shot
    List<Shot> shotList;
    float timeElapsed = 0;

    void Play() override;
    bool IsPlaying() override;
    void CaptureInput(Ref<BattleInput> input) override;
    void ReleaseInput(Ref<BattleInput> input) override;
    void Skip();
    bool CheckInput(bool reset);
    void Signal();
    bool OnClick(Vector2 point);
    Routine PlayWork();
    Routine PlayShot(Shot shot);
    Routine PlayAnimation(Ref<AnimationClip> clip);
    Routine ShowTextOneByOne(Script script);
};

// Pictures in the user's language, each for a while or until a control asks for the next.
class BattleCutsceneCartoon : public BattleCutscene {
public:
    float waitTime = 8, fadeInTime = 0.5f, fadeOutTime = 0.5f;
    float startAlpha = 0.3f, endAlpha = 0.1f;
    Ref<RawImage> image;
    Ref<UI::SpriteSwitcher> nextImage;
    List<Ref<Texture>> zh_texs, en_texs;  // for Chinese, for all others
    int curIndex = 0;
    Ref<CanvasGroup> cg;

    void Play() override;
    bool IsPlaying() override;
    void Stop() override;
    bool CheckInput(bool reset);
    Routine PlayWork();
    Routine ShowImage();
    void ShowNext();
};

}
