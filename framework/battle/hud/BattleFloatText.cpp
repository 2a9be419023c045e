#include "framework/battle/hud/BattleFloatText.h"
#include "engine/core/clock.h"
#include "engine/data/text.h"
#include "engine/draw/camera.h"
#include "engine/math/color.h"
#include "framework/battle/cards/Card.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/ActorNode.h"

DESCRIBE(Dravo::Battle::TextType) { VALUES(number, buff) }
DESCRIBE(Dravo::Battle::BattleFloatTextStyle::AnimationDuration) { VALUES(Animation, FixedTime) }
DESCRIBE(Dravo::Battle::BattleFloatTextStyle::PlayerProperty) { VALUES(Unknown, HP, Segment) }
DESCRIBE(Dravo::Battle::BattleFloatTextStyle::AnimationInfo) { FIELDS(durationType, duration) }
DESCRIBE(Dravo::Battle::BattleFloatTextStyle::ScaleRange) { FIELDS(max, scale) }
DESCRIBE(Dravo::Battle::BattleFloatTextStyle::ScaleInfo) { FIELDS(playerProperty, enable, scaleRanges) }
DESCRIBE(Dravo::Battle::BattleFloatTextStyle, engine::DataAsset) {
    FIELDS(styleName, font, animation, fontSize, fontStyle, topColor, botColor, outlineColor, outlineWidth, scaleInfos, scale,
           identifyingName, animationInfo)
    VIEWS(Scale)
    ALIAS(type, textType)
}
DESCRIBE(Dravo::Battle::BattleFloatTextStyleCollection, engine::DataAsset) {
    FIELDS(styles)
    STATE(stylesmap)
    METHODS(OnEnable, GetStyleByName)
}
DESCRIBE(Dravo::Battle::BattleAssetIdentifyCollection::IdentifyingInfo) { FIELDS(name, sprite) }
DESCRIBE(Dravo::Battle::BattleAssetIdentifyCollection, engine::DataAsset) {
    FIELDS(identifyingSet)
    STATE(identifyingMap)
    METHODS(OnEnable, GetAssetByName)
}
DESCRIBE(Dravo::Battle::RichTextParamHelper, engine::Component) {
    FIELDS(textTarget, text, font, fontStyle, fontSize, needColor, colorGradient, outlineColor, outlineWidth)
    METHODS(SetColor)
}
DESCRIBE(FlowRichTextHelper, Dravo::Battle::RichTextParamHelper) {}
DESCRIBE(Dravo::Battle::BattleFloatText, engine::Object) {
    FIELDS(style, root, animated, rect, binded, offset, paramHelper, timeElapsed, prePosition, hasSyncPosition, uuid, multiStyle, styles)
    METHODS(Bind, Update, Unbind, SetIdentifying, HexToColor)
}
DESCRIBE(Dravo::Battle::BattleFloatTextManager, Dravo::Battle::BattleComponent) {
    using namespace Dravo::Battle;
    using Words = const std::string&;
    FIELDS(followCard, styles, identifySet, LayerOffset)
    STATE(goPools, textPools, textList)
    ALIAS(template, textTemplate)
    OVERLOAD(FloatText, int(Words, Words, Ref<BattleActorNode>, float, bool, Vector2, Ref<Role>, Words))
    OVERLOAD(FloatText, int(Words, Words, Ref<Transform>, float, bool, Vector2, Ref<Role>, Ref<BattleFloatText>, Words, int, Words))
    METHODS(FindFloatText, Number2UnitsFormat, FormatByUnits, CalculateTextScale, CreateFloatText, DestryFloatText, CreateTextGO, SetGO,
            CreateTextRoleGO, SetTextRoleGO, DestryTextGO)
}

void FlowRichTextHelper::SetColor() {
    if (!textTarget) textTarget = GetComponentInChildren<engine::RichTextMesh>(true);
    if (!textTarget) return;
    textTarget->text(text);
    textTarget->font(font);
    textTarget->fontSize(fontSize);
    textTarget->fontStyle(fontStyle);
    textTarget->colorGradientOn(needColor);
    textTarget->outlineWidth(needColor ? outlineWidth : 0);
    if (needColor) {
        textTarget->colorGradient(colorGradient);
        textTarget->outlineColor(outlineColor);
    }
}

namespace Dravo::Battle {

void RichTextParamHelper::SetColor() { REPLACEABLE(SetColor); }

Vector3 BattleFloatTextStyle::Scale() const {
    REPLACEABLE(Scale);
    return scale;
}
void BattleFloatTextStyle::Scale(Vector3 value) {
    REPLACEABLE(Scale, value);
    scale = value;
}

void BattleFloatTextStyleCollection::OnEnable() {
    REPLACEABLE(OnEnable);
    stylesmap.clear();
    for (auto& style : styles)
        if (style) stylesmap[style->styleName] = style;
}

Ref<BattleFloatTextStyle> BattleFloatTextStyleCollection::GetStyleByName(const std::string& styleName) {
    REPLACEABLE(GetStyleByName, styleName);
    if (auto found = stylesmap.find(styleName); found != stylesmap.end()) return found->second;
    LogError("Battle Float Text can not find style:" + styleName);
    return nullptr;
}

void BattleAssetIdentifyCollection::OnEnable() {
    REPLACEABLE(OnEnable);
    identifyingMap.clear();
    for (auto& info : identifyingSet) identifyingMap[info.name] = std::make_shared<IdentifyingInfo>(info);
}

SharedRef<BattleAssetIdentifyCollection::IdentifyingInfo> BattleAssetIdentifyCollection::GetAssetByName(const std::string& wanted) {
    REPLACEABLE(GetAssetByName, wanted);
    return identifyingMap.contains(wanted) ? identifyingMap[wanted] : nullptr;
}

// ---- one text ------------------------------------------------------------------------------------------------------------------

void BattleFloatText::Bind(const TextStyles& partStyles, Ref<SceneObject> object, Ref<Transform> followed, const List<std::string>& texts,
                           float delay, bool revert, Vector2 shift, Ref<BattleFloatTextStyle> overall,
                           const List<std::string>& colorInfos) {
    REPLACEABLE(Bind, partStyles, object, followed, texts, delay, revert, shift, overall, colorInfos);
    style = partStyles[0];
    styles = partStyles;
    multiStyle = overall;
    root = object;
    binded = followed;
    offset = shift;
    rect = As<RectTransform>(root->transform);
    paramHelper = root->GetComponent<RichTextParamHelper>();
    animated = root->transform->child(0)->object;
    animated->NeedComponent<CanvasGroup>()->alpha = 1;

    auto labels = animated->GetComponentsInChildren<RichTextMesh>(true);
    while (labels.count() < texts.count()) {
        labels.Add(Instantiate(labels[0], animated->transform));
        labels.Last()->name(Format("Text{}", labels.count() - 1));
    }
    for (int i = 0; i < labels.count(); ++i) {
        labels[i]->object->SetActive(i < texts.count());
        if (i >= texts.count()) continue;
        paramHelper->textTarget = labels[i];
        paramHelper->text = texts[i];
        Dress(i < styles.count() && styles[i] ? *styles[i] : *style, i < colorInfos.count() ? colorInfos[i] : "");
        paramHelper->SetColor();
    }

    localScale = (multiStyle ? multiStyle : style)->Scale();
    needScale |= style->Scale() != Vector3::one;
    animated->transform->localScale(localScale);
    if (auto picture = animated->GetComponentInChildren<Image>(true)) picture->enabled(false);
    timeElapsed = delay > 0 ? -delay : 0;
    root->SetActive(timeElapsed == 0);
    hasSyncPosition = false;
}

// `colors` is "top-bottom-outline".
void BattleFloatText::Dress(const BattleFloatTextStyle& as, const std::string& colors) {
    paramHelper->font = as.font;
    paramHelper->fontStyle = as.fontStyle;
    if (as.fontSize >= 1) paramHelper->fontSize = float(as.fontSize);
    const bool own = as.textType == TextType::number;
    const auto given = Split(colors, "-");
    paramHelper->needColor = own || given.count() >= 3;
    if (!paramHelper->needColor) return;
    const auto gradient = paramHelper->colorGradient = New<ColorGradient>();
    gradient->topLeft = gradient->topRight = own ? as.topColor : Color(HexToColor(given[0]));
    gradient->bottomLeft = gradient->bottomRight = own ? as.botColor : Color(HexToColor(given[1]));
    paramHelper->outlineColor = own ? as.outlineColor : Color(HexToColor(given[2]));
}

Color32 BattleFloatText::HexToColor(const std::string& hex) {
    REPLACEABLE(HexToColor, hex);
    Color color = Color::clear;
    if (hex.size() >= 6) ParseColor("#" + hex.substr(0, hex.size() >= 8 ? 8 : 6), color);
    return color;
}

void BattleFloatText::SetIdentifying(SharedRef<BattleAssetIdentifyCollection::IdentifyingInfo> image) {
    REPLACEABLE(SetIdentifying, image);
    if (auto picture = animated->GetComponentInChildren<Image>(true)) {
        picture->enabled(true);
        picture->sprite(image->sprite);
    }
}

bool BattleFloatText::Update(float deltaTime, Ref<Camera> camera) {
    REPLACEABLE(Update, deltaTime, camera);
    if (binded && rect)
        if (auto place = ShownAt(binded->position(), rect->parent(), camera)) rect->anchoredPosition(*place + offset);
    const auto& timing = multiStyle ? *multiStyle : *style;
    const auto [lifetime, duration] = timing.animationInfo;
    if (timeElapsed < 0) {
        if (timeElapsed + deltaTime >= 0) {
            prePosition = {};
            root->SetActive(true);
        }
    } else if (timing.animation && timeElapsed <= timing.animation->length) {
        if (needScale) animated->transform->localScale(Vector3::one);  // for a clip that leaves it alone
        timing.animation->Sample(animated, timeElapsed);
        if (needScale) animated->transform->localScale(animated->transform->localScale() * localScale);
        if (binded) prePosition = binded->position();
    } else if (lifetime == BattleFloatTextStyle::AnimationDuration::FixedTime && duration == -1) {
        return false;
    } else if (lifetime == BattleFloatTextStyle::AnimationDuration::Animation || timeElapsed > duration) {
        root->SetActive(false);
        return true;
    }
    timeElapsed += deltaTime;
    return false;
}

Ref<SceneObject> BattleFloatText::Unbind() {
    REPLACEABLE(Unbind);
    style = multiStyle = nullptr;
    rect = nullptr;
    binded = nullptr;
    styles.clear();
    localScale = Vector3::one;
    needScale = false;
    uuid = -1;
    return std::exchange(root, nullptr);
}

// ---- all of them ---------------------------------------------------------------------------------------------------------------

void BattleFloatTextManager::Awake() {
    REPLACEABLE(Awake);
    BattleComponent::Awake();
    ShareScaler();
    textTemplate = transform->Find("FloatText")->object;
    textTemplate->SetActive(false);
}

void BattleFloatTextManager::Start() {
    REPLACEABLE(Start);
    const auto player = transform->parent() ? transform->parent()->GetComponent<BattlePlayer>() : nullptr;
    if (player && player->hub) player->hub->textManager = this;
}

void BattleFloatTextManager::Update() {
    REPLACEABLE(Update);
    for (int i = 0; i < textList.count();) {
        const auto text = textList[i];
        if (text->root && !text->Update(Time::frameTime(), hub->battleCamera)) ++i;
        else {
            textList.Remove(text);
            Release(text);
        }
    }
}

// The stage goes back to a pool, or the battle begins again: its texts would show in the next.
void BattleFloatTextManager::Clear() {
    REPLACEABLE(Clear);
    for (auto& text : std::exchange(textList, {})) Release(text);
}
void BattleFloatTextManager::Reset() {
    REPLACEABLE(Reset);
    Clear();
}

void BattleFloatTextManager::Release(Ref<BattleFloatText> text) {
    DestryTextGO(text->Unbind());
    DestryFloatText(text);
}

int BattleFloatTextManager::FloatText(const std::string& style, const std::string& text, Ref<BattleActorNode> node, float delay,
                                      bool revert, Vector2 offset, Ref<Role> caster, const std::string& colors) {
    REPLACEABLE(FloatText, style, text, node, delay, revert, offset, caster, colors);
    const auto followed = followCard && node->card ? node->card->transform : node->transform;
    return FloatText(style, text, followed, delay, revert, offset, caster, nullptr, "", -1, colors);
}

int BattleFloatTextManager::FloatText(const std::string& style, const std::string& text, Ref<Transform> space, float delay, bool revert,
                                      Vector2 offset, Ref<Role> caster, Ref<BattleFloatText> floatText,
                                      const std::string& multiSegmentStyle, int segment, const std::string& colors) {
    REPLACEABLE(FloatText, style, text, space, delay, revert, offset, caster, floatText, multiSegmentStyle, segment, colors);
    const int id = floatText ? floatText->uuid : floatTextId++;
    const auto multiStyle = multiSegmentStyle.empty() ? nullptr : styles->GetStyleByName(multiSegmentStyle);
    TextStyles partStyles;
    for (auto& styleName : Split(style, "\t")) partStyles.Add(styles->GetStyleByName(styleName));
    const auto first = partStyles[0];
    if (!first) return id;

    // A skill's caption stands on its caster's HUD.
    const auto hud = caster && style.find("skill") != std::string::npos ? caster->hud() : nullptr;
    const auto shown = floatText ? floatText : CreateFloatText();
    const auto carrier = floatText ? floatText->root : hud ? CreateTextRoleGO(hud->root) : CreateTextGO();
    if (floatText) hud ? SetTextRoleGO(carrier, hud->root) : SetGO(carrier);

    auto parts = Split(text, "\t");
    numberSet.clear();
    parts[0] = FormatByUnits(parts[0], numberSet);
    first->Scale(Vector3::one);
    shown->uuid = id;
    shown->Bind(partStyles, carrier, space, parts, delay, revert, (hud ? Vector2() : offset) + LayerOffset, multiStyle,
                Split(colors, "\t"));
    shown->Update(0, hub->battleCamera);  // hits come after the frame's: it would flash up at its full size, in the middle of the screen
    if (!first->identifyingName.empty()) {
        if (auto image = identifySet ? identifySet->GetAssetByName(first->identifyingName) : nullptr) shown->SetIdentifying(image);
        else LogError("标识图片资源中未配置:" + first->identifyingName);
    }
    if (!floatText) textList.Add(shown);
    return id;
}

Ref<BattleFloatText> BattleFloatTextManager::FindFloatText(int uuid) {
    REPLACEABLE(FindFloatText, uuid);
    for (auto& text : textList)
        if (text->uuid == uuid) return text;
    return nullptr;
}

std::string BattleFloatTextManager::Number2UnitsFormat(int number) {
    REPLACEABLE_STATIC(Number2UnitsFormat, number);
    if (number <= 99'999) return std::to_string(number);
    return number <= 1'000'000 ? Format("{}k", number / 1000) : Format("{}m", number / 1'000'000);
}

// Each number is shortened where it stands: as a text, 100000 is also the head of 1000000.
std::string BattleFloatTextManager::FormatByUnits(const std::string& text, List<double>& numbers) {
    REPLACEABLE(FormatByUnits, text, numbers);
    constexpr const char* digits = "0123456789";
    auto skip = [&](const char* letters, size_t from) { return std::min(text.find_first_not_of(letters, from), text.size()); };
    std::string shortened;
    size_t done = 0;
    for (size_t sign; (sign = text.find_first_of("+-", done)) != std::string::npos;) {
        const size_t begin = skip(" ", sign + 1);
        size_t end = skip(digits, begin);
        if (end > begin && text[end] == '.') end = skip(digits, end + 1);
        shortened.append(text, done, begin - done);
        done = end;
        if (end == begin) continue;
        const double value = ToNumber(text.substr(begin, end - begin)).value_or(INT32_MAX);
        numbers.Add(text[sign] == '+' ? value : -value);
        shortened += Number2UnitsFormat(int(std::min<double>(value, INT32_MAX)));
    }
    return shortened.append(text, done);
}

void BattleFloatTextManager::CalculateTextScale(Ref<BattleFloatTextStyle> style, List<double>& numbers, Ref<Role> caster, int segment) {
    REPLACEABLE(CalculateTextScale, style, numbers, caster, segment);
    using Property = BattleFloatTextStyle::PlayerProperty;
    if (numbers.empty()) return;
    for (auto& [property, enable, ranges] : style->scaleInfos) {
        if (!enable || ranges.empty() || property == Property::Unknown || (property == Property::HP && numbers[0] > 0)) continue;
        double value = segment;
        if (property == Property::HP) value = caster->hudData->hp_max == 0 ? 1 : -numbers[0] / caster->hudData->hp_max;
        const float scale = std::find_if(ranges.begin(), ranges.end() - 1, [&](auto& range) { return range.max >= float(value); })->scale;
        if (scale == -1) continue;
        style->Scale(Vector3::one * scale);
        return;
    }
}

Ref<BattleFloatText> BattleFloatTextManager::CreateFloatText() {
    REPLACEABLE(CreateFloatText);
    return textPools.empty() ? New<BattleFloatText>() : textPools.Take(textPools.count() - 1);
}
void BattleFloatTextManager::DestryFloatText(Ref<BattleFloatText> text) {
    REPLACEABLE(DestryFloatText, text);
    if (text) textPools.Add(text);
}

Ref<SceneObject> BattleFloatTextManager::FreeObject() {
    if (goPools.empty()) return Instantiate(textTemplate, transform);
    const auto text = goPools.Take(goPools.count() - 1);
    // The HUD that it hung on may have been dimmed. A text of several parts has more labels than the template.
    const auto wanted = textTemplate->GetComponentsInChildren<Image>(true), shown = text->GetComponentsInChildren<Image>(true);
    for (int i = 0; i < std::min(wanted.count(), shown.count()); ++i) shown[i]->color(wanted[i]->color());
    const Color own = textTemplate->GetComponentInChildren<RichTextMesh>(true)->color();
    for (auto& label : text->GetComponentsInChildren<RichTextMesh>(true)) label->color(own);
    // Its clip may have moved it, and its style have had a size of its own.
    const auto moving = text->transform->child(0), still = textTemplate->transform->child(0);
    moving->localPosition(still->localPosition());
    moving->localRotation(still->localRotation());
    const auto helper = text->GetComponent<RichTextParamHelper>(), plain = textTemplate->GetComponent<RichTextParamHelper>();
    if (helper && plain) helper->fontSize = plain->fontSize;
    return text;
}

static void PlaceText(const Ref<SceneObject>& text, const Ref<Transform>& parent, Vector3 position, Vector3 scale, Quaternion slant) {
    text->transform->SetParent(parent, false);
    text->transform->localPosition(position);
    text->transform->localScale(scale);
    text->transform->Find("Tween/Text")->localRotation(slant);
}

Ref<SceneObject> BattleFloatTextManager::CreateTextGO() {
    REPLACEABLE(CreateTextGO);
    const auto text = FreeObject();
    SetGO(text);
    return text;
}
void BattleFloatTextManager::SetGO(Ref<SceneObject> text) {
    REPLACEABLE(SetGO, text);
    const auto like = textTemplate->transform;
    PlaceText(text, transform, like->localPosition(), like->localScale(), like->Find("Tween/Text")->localRotation());
}
Ref<SceneObject> BattleFloatTextManager::CreateTextRoleGO(Ref<Transform> role) {
    REPLACEABLE(CreateTextRoleGO, role);
    const auto text = FreeObject();
    SetTextRoleGO(text, role);
    return text;
}
void BattleFloatTextManager::SetTextRoleGO(Ref<SceneObject> text, Ref<Transform> role) {
    REPLACEABLE(SetTextRoleGO, text, role);
    PlaceText(text, role, {}, textTemplate->transform->localScale(), {});
}
void BattleFloatTextManager::DestryTextGO(Ref<SceneObject> text) {
    REPLACEABLE(DestryTextGO, text);
    if (!text) return;
    text->SetActive(false);
    goPools.Add(text);
}

}
