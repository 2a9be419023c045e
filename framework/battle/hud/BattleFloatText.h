#pragma once
#include "engine/animation/clip.h"
#include "engine/ui/rich-text.h"
#include "framework/battle/stage/BattleComponentHub.h"

// Numbers and captions that float up over actors.
namespace Dravo::Battle {

class BattleActorNode;

enum class TextType { number, buff };  // its colours come from its style, or with the text

class BattleFloatTextStyle : public DataAsset {
public:
    enum class AnimationDuration { Animation, FixedTime };
    enum class PlayerProperty { Unknown, HP, Segment };
    struct AnimationInfo {
        AnimationDuration durationType = AnimationDuration::Animation;
        float duration = 1;  // -1: for ever
    };
    struct ScaleRange {
        float max = 1, scale = 1;
    };
    struct ScaleInfo {
        PlayerProperty playerProperty = PlayerProperty::Unknown;
        bool enable = false;
        List<ScaleRange> scaleRanges;
    };

    std::string styleName;
    Ref<Font> font;
    Ref<AnimationClip> animation;
    int fontSize = 0;  // 0: as it was
    FontStyle fontStyle = FontStyle::Normal;
    Color topColor, botColor, outlineColor = Color::black;
    float outlineWidth = 0.5f;
    TextType textType = TextType::number;
    List<ScaleInfo> scaleInfos;
    Vector3 scale = Vector3::one;
    std::string identifyingName;  // of a picture beside the text
    AnimationInfo animationInfo;

    Vector3 Scale() const;
    void Scale(Vector3 value);
};
using TextStyles = List<Ref<BattleFloatTextStyle>>;

class BattleFloatTextStyleCollection : public DataAsset {
public:
    TextStyles styles;
    std::map<std::string, Ref<BattleFloatTextStyle>> stylesmap;

    void OnLoad() override { OnEnable(); }
    void OnEnable();
    Ref<BattleFloatTextStyle> GetStyleByName(const std::string& name);
};

// The pictures that stand beside texts, by name.
class BattleAssetIdentifyCollection : public DataAsset {
public:
    struct IdentifyingInfo : std::enable_shared_from_this<IdentifyingInfo> {
        std::string name;
        Ref<Sprite> sprite;
    };
    List<IdentifyingInfo> identifyingSet;
    std::map<std::string, SharedRef<IdentifyingInfo>> identifyingMap;

    void OnLoad() override { OnEnable(); }
    void OnEnable();
    SharedRef<IdentifyingInfo> GetAssetByName(const std::string& name);
};

// The settings of a text, which an heir applies.
class RichTextParamHelper : public Component {
public:
    Ref<RichTextMesh> textTarget;
    std::string text;
    Ref<Font> font;
    FontStyle fontStyle = FontStyle::Normal;
    float fontSize = 0;
    bool needColor = false;
    Ref<ColorGradient> colorGradient;
    Color outlineColor;
    float outlineWidth = 0.5f;

    virtual void SetColor();
};

// One text on the screen, of one part or several.
class BattleFloatText : public Object {
public:
    Ref<BattleFloatTextStyle> style;  // of the first part
    Ref<SceneObject> root, animated;
    Ref<RectTransform> rect;
    Ref<Transform> binded;  // what it follows
    Vector2 offset;
    Ref<RichTextParamHelper> paramHelper;
    float timeElapsed = 0;  // negative during its delay
    Vector3 prePosition;
    bool hasSyncPosition = false;
    int uuid = -1;
    Ref<BattleFloatTextStyle> multiStyle;  // gives clip and lifetime instead
    TextStyles styles;

    void Bind(const TextStyles& styles, Ref<SceneObject> object, Ref<Transform> binded, const List<std::string>& texts, float delay,
              bool revert, Vector2 offset, Ref<BattleFloatTextStyle> multiStyle, const List<std::string>& colorInfos);
    bool Update(float deltaTime, Ref<Camera> camera);  // true: it is over
    Ref<SceneObject> Unbind();
    void SetIdentifying(SharedRef<BattleAssetIdentifyCollection::IdentifyingInfo> image);
    Color32 HexToColor(const std::string& hex);

private:
    void Dress(const BattleFloatTextStyle& as, const std::string& colors);
    Vector3 localScale = Vector3::one;
    bool needScale = false;
};

// Makes texts from named styles, moves them with their actors, and uses their objects again.
class BattleFloatTextManager : public BattleComponent {
public:
    Ref<SceneObject> textTemplate;
    bool followCard = true;  // not its slot
    Ref<BattleFloatTextStyleCollection> styles;
    Ref<BattleAssetIdentifyCollection> identifySet;
    List<Ref<SceneObject>> goPools;
    List<Ref<BattleFloatText>> textPools, textList;  // free ones; those on the screen, the oldest first
    Vector2 LayerOffset;

    void Awake() override;
    void Start() override;
    void Update() override;
    void Clear() override;
    void Reset() override;
    // Tabs divide `style`, `text` and `colors` into parts. Both give the text's id.
    int FloatText(const std::string& style, const std::string& text, Ref<BattleActorNode> node, float delay, bool revert, Vector2 offset,
                  Ref<Role> caster, const std::string& colors);
    int FloatText(const std::string& style, const std::string& text, Ref<Transform> space, float delay, bool revert, Vector2 offset,
                  Ref<Role> caster, Ref<BattleFloatText> floatText, const std::string& multiSegmentStyle, int segment,
                  const std::string& colors);
    Ref<BattleFloatText> FindFloatText(int uuid);
    static std::string Number2UnitsFormat(int number);
    std::string FormatByUnits(const std::string& text, List<double>& numbers);  // shortens those with a sign, and lists them
    void CalculateTextScale(Ref<BattleFloatTextStyle> style, List<double>& numbers, Ref<Role> caster, int segment);
    Ref<BattleFloatText> CreateFloatText();
    void DestryFloatText(Ref<BattleFloatText> text);
    Ref<SceneObject> CreateTextGO();
    void SetGO(Ref<SceneObject> text);
    Ref<SceneObject> CreateTextRoleGO(Ref<Transform> role);
    void SetTextRoleGO(Ref<SceneObject> text, Ref<Transform> role);
    void DestryTextGO(Ref<SceneObject> text);

private:
    Ref<SceneObject> FreeObject();
    void Release(Ref<BattleFloatText> text);

    List<double> numberSet;  // of the last text
    static inline int floatTextId = 0;
};

}

// The settings component that the template of floating texts carries.
class FlowRichTextHelper : public Dravo::Battle::RichTextParamHelper {
public:
    void SetColor() override;
};
