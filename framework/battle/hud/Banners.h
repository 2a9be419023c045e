#pragma once
#include "engine/ui/graphic.h"
#include "framework/battle/hud/HudData.h"

namespace Dravo::UI {
class Gradient;
}

// What tells of actors and skills: the card over a tapped actor, the panel and the banner of a skill.
namespace Dravo::Battle {

class BattleSkillName;
class BattleTalkingBubbleManager;

// Introduces an actor; taps go on to its words and then close it.
class BattleIntroductionBubble : public Component {
public:
    enum class BubbleState { STATE_UNKNOWN, STATE_INTRADUCTION, STATE_TALKING, STATE_TIPS_CLICK };
    struct BubbleStarInfo {
        int langKey = 0;
        Color color;
    };
    struct BubbleInfo {
        Vector2 sizeDelta;
        Vector3 localPosition;
    };

    Ref<BattleTalkingBubbleManager> manager;
    BubbleStyle style{};
    float defaultHeight = 30.667f;  // of an introduction that needs no more room
    Ref<RectTransform> bubbleFrame, textFrame1;
    Ref<Text> info1, _info1;
    Ref<RectTransform> textFrame2;
    Ref<Text> info2, _info2;
    Ref<Image> camp;
    Ref<Text> heroName;
    Ref<RectTransform> stars;
    Ref<Text> words, tipsWord;
    Ref<RectTransform> superStar;
    static std::map<std::string, Color> bubbleColor;
    std::map<int, BubbleStarInfo> starDesc;  // by level
    BubbleState curState = BubbleState::STATE_UNKNOWN;

    BattleIntroductionBubble();
    void Awake() override;
    void SetData(SharedRef<BattleBubbleData> data, BubbleState state, const std::string& tipStr);
    void SetName(const std::string& text);
    void SetStar(int starLv);
    void SetCamp(Ref<Sprite> sprite);
    void SetIntroduction1(const std::string& text);
    void SetIntroduction2(const std::string& text);
    void SetWords(const std::string& text);
    void SetTipWords(const std::string& text);
    void SwitchState(BubbleState state);
    void SwitchState();
    void onClick();
    Routine DetermineFrameSize(float wait);
    void Reset();
    static float Clamp1(float value, float max);

private:
    void InitBubbleDefaultInfo();
    void Introduce(const Ref<Text>& label, const std::string& text);
    void GrowFrames(float first, float second);

    std::map<Ref<RectTransform>, BubbleInfo> defaultBubbleInfo;  // as in the template
};

// Slides in with a skill's description, stays a moment and removes itself.
class BattleSkillDetailBubble : public Component {
public:
    Ref<BattleTalkingBubbleManager> manager;
    Ref<Image> CharImg;
    Ref<Text> Name, SkillName, SkillDescription;

    void Show(const std::map<std::string, std::string>& strArr, Ref<Sprite> sp);
    Routine Play();
    void UnloadObject();

private:
    static constexpr Vector2 OriginPos{0, -500};
};

// What the banner shows for one caster.
struct SkillNameInfo : std::enable_shared_from_this<SkillNameInfo> {
    uint32_t casterID = 0;
    std::string name, imageStr;
    Ref<Sprite> background;
    Color upColor, downColor, outlineColor;
    Ref<BattleSkillName> ui;

    void SetColor(const List<Color>& colors);  // outline, up, down
};

// A skill's name that moves across the screen.
class BattleSkillName : public Component {
public:
    using OnFinishedCallback = Callback<void(uint32_t casterID)>;

    Ref<Text> text_Name;
    Ref<Image> img_Background;
    Ref<Outline> outline_Name;
    Ref<UI::Gradient> gradient_Name;
    Ref<CanvasGroup> bg_Alpha;
    Vector3 StartRote, startPos, endPos;
    float showDuring = 0;
    Curve moveCurve, alphaCurve;  // over the share of that time
    OnFinishedCallback onFinished;

    void Init(SharedRef<SkillNameInfo> info, const OnFinishedCallback& callback);
    Routine Play();
    void Reset();

private:
    uint32_t casterID = 0;
};

}
