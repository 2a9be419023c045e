#include "framework/battle/hud/BattleHud.h"
#include "engine/core/clock.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/battle/cards/Card.h"
#include "framework/battle/player/BattleEvent.h"
#include "framework/battle/player/Role.h"
#include "framework/battle/stage/ActorNode.h"
#include "framework/core/Routines.h"
#include "framework/ui/text/SpritePools.h"

DESCRIBE(Dravo::Battle::BattleHudStyle::Direction) { VALUES(Default, Horizontal, Vertical, Fill) }
DESCRIBE(Dravo::Battle::BattleHudStyle, engine::DataAsset) {
    FIELDS(buffIcons, animatHPSpeed, animatSpeed, fadeSpeed, bossHpAnimSpeed, bossHpAnimMaxTime, bossMpAnimSpeed, bossMpAnimMaxTime,
           buffTemplate, mpEffect, mpEffectOffset, hpWarningEffect, hpWarningMinLimit, hpWarningEffectOffset, enableHpWarningBlink,
           spAnimateMaxLimit, direction)
}
DESCRIBE(Dravo::Battle::BattleHud::ShowModel) { VALUES(Unknown, Always, Trigger) }
DESCRIBE(Dravo::Battle::BattleHud::GraphicShowType) { FIELDS(showModel, graphic, defMaterial, material) }
DESCRIBE(Dravo::Battle::BattleHud::BuffIcon) { FIELDS(icon, count) }
DESCRIBE(Dravo::Battle::BattleHud::ImageFillHelp) {
    FIELDS(animateMaxLimit, horizontalChangeOriginLimit, fillTarget, curFillAmount, fillAmount, animateSpeed, image)
    METHODS(SetFillTarget, SetHorizontalChangeOriginLimit, UpdateFill, UpdateFillAmount)
}
DESCRIBE(Dravo::Battle::BattleHud, engine::Component) {
    FIELDS(manager, directionOverride, negativeHpColor, root, hp_bg, hp_di, hp_bar, mp_bg, mp_bar, sp_bg, sp_bar, level, Race, actorNode,
           BattleCamera, buffList, hpBlinkGraphics, waitHpShowTime)
    STATE(data, hp_size, mp_size, sp_size, hp, mp, sp, negativeHp, nHp_bar, buffs, buffsArray, effect, hpWarningEffect, hpBlinkDefSetting,
          spFillHelp, isSkipResetHud, rect)
    VIEWS(direction)
    METHODS(ResetHud, AnimateHp, AnimateMp, AnimateSp, AnimateNegativeHp, SetScale, SetActorTrans, SetData, HasData, SetIsSkipResetHud,
            GetIsSkipResetHud, ResetHudHorizontal, ResetHudVertical, ResetHudFill, ResetSp, ResetNegativeHp, UpdateLevel, UpdateFaction,
            ModifyHp, ModifyMaxHp, Clamp, RefreshMpEffect, RefreshHpEffect, RefreshHPWarningEffect, RefreshHPWarningBlink, UpdateSpActive,
            MoveTowards, AnimateWidth, AnimateHeight, AnimateFill, SetWidth, SetHeight, SetBarColor, SetAlpha, NotifyDead, Clear,
            UpdateHudPosition)
    METHODS(AddBuff, RemoveBuff, ClearAllBuff, UpdateBuffGo, ResetBuffColor, AddBuffArray, RemoveBuffArray, ClearAllBuffArray,
            UpdateBuffGoArray)
}

namespace Dravo::Battle {

constexpr float leastLivingShare = 0.01f, trailingStep = 0.02f, hudEffectScale = 100;
static const std::string blinkProperty = "_UseUIBlink";

std::optional<Vector2> ShownAt(Vector3 world, const Ref<Transform>& rectangle, const Ref<Camera>& camera) {
    auto area = As<RectTransform>(rectangle);
    Vector2 local;
    if (!area || !camera || !UiGeometry::ScreenToLocalPoint(area, UiGeometry::WorldToScreenPoint(camera, world), camera, local)) return {};
    return local;
}

static float Side(const Ref<Image>& image, BattleHud::Direction side) {
    const Rect box = image->rectTransform()->rect();
    return side == BattleHud::Direction::Horizontal ? box.width : box.height;
}

// Takes it out of its field first: what the pool calls may come back here.
static void GiveBack(BattleHud::Pooled& effect, PoolType type) {
    if (effect) Base::GameObjectPool::ReleasePrefabPoolGameObject(type, std::exchange(effect, nullptr));
}

// ---- life ----------------------------------------------------------------------------------------------------------------------

void BattleHud::Start() {
    REPLACEABLE(Start);
    if (!manager) manager = GetComponentInParent<BattleComponentHub>()->hudManager;
    manager->RegisterHud(this);
    spFillHelp = std::make_shared<ImageFillHelp>();
    spFillHelp->image = sp_bar;
    spFillHelp->animateSpeed = Style().animatSpeed;
    spFillHelp->animateMaxLimit = Style().spAnimateMaxLimit;
    rect = As<RectTransform>(transform);
    Init();
    if (!BattleCamera) BattleCamera = manager->hub->battleCamera;
    SetActorTrans();
}

// The routine of its trailing bar ends with the object's activity.
void BattleHud::OnDisable() {
    if (!object->active()) isRefresh = true;
}

void BattleHud::OnDestroy() {
    REPLACEABLE(OnDestroy);
    DestroyNow(std::exchange(nHp_bar, nullptr));
}

void BattleHud::Init() { REPLACEABLE(Init); }
void BattleHud::SetActorTrans() { REPLACEABLE(SetActorTrans); }

void BattleHud::SetData(SharedRef<BattleHudData> hudData) {
    REPLACEABLE(SetData, hudData);
    data = hudData;
    if (!data) firstIcons.clear();
}
bool BattleHud::HasData() {
    REPLACEABLE(HasData);
    return bool(data);
}
void BattleHud::SetIsSkipResetHud(bool skip) {
    REPLACEABLE(SetIsSkipResetHud, skip);
    isSkipResetHud = skip;
}
bool BattleHud::GetIsSkipResetHud() {
    REPLACEABLE(GetIsSkipResetHud);
    return isSkipResetHud;
}
BattleHud::Direction BattleHud::direction() const {
    REPLACEABLE(direction);
    return directionOverride == Direction::Default ? Style().direction : directionOverride;
}
BattleHudStyle& BattleHud::Style() const { return *manager->style; }

void BattleHud::NotifyDead() {
    REPLACEABLE(NotifyDead);
    ClearAllBuff();
    ClearAllBuffArray();
}

void BattleHud::Clear() {
    REPLACEABLE(Clear);
    ClearAllBuff();
    ClearAllBuffArray();
    for (auto& [graphic, setting] : std::exchange(hpBlinkDefSetting, {})) {
        // One that the template gave is an asset, and needed again in the next battle.
        if (std::ranges::count(hpBlinkGraphics, setting.material, &GraphicShowType::material) == 0) Destroy(setting.material);
        if (graphic) graphic->material(setting.defMaterial);
    }
    for (auto& entry : List(hpBlinkGraphics))
        if (isHpBlinking && entry.graphic && entry.showModel == ShowModel::Trigger) entry.graphic->object->SetActive(false);
    isHpBlinking = false;
    GiveBack(effect, PoolType::MpEffect);
    GiveBack(hpWarningEffect, PoolType::HudEffect);
    isSkipResetHud = false;
    ResetNegativeHp();
    negativeHp = nHp_size = 0;
}

// ---- resetting -----------------------------------------------------------------------------------------------------------------

void BattleHud::Renew() {
    object->SetActive(HasData());
    SetAlpha(1);
    ResetNegativeHp();
    if (HasData()) ResetHud();
}

void BattleHud::ResetHud() {
    REPLACEABLE(ResetHud);
    switch (direction()) {
    case Direction::Horizontal: ResetHudHorizontal(); break;
    case Direction::Vertical: ResetHudVertical(); break;
    case Direction::Fill: ResetHudFill(); break;
    case Direction::Default:
        hp = data->hp;
        mp = data->mp;
        sp = data->sp;
    }
    UpdateLevel(data->level);
    UpdateFaction(data->faction);
    RefreshMpEffect();
    RefreshHpEffect();
}

void BattleHud::ResetHudHorizontal() {
    REPLACEABLE(ResetHudHorizontal);
    ResetSides(Direction::Horizontal);
}
void BattleHud::ResetHudVertical() {
    REPLACEABLE(ResetHudVertical);
    ResetSides(Direction::Vertical);
}

void BattleHud::ResetSides(Direction side) {
    mp = data->mp;
    SetSide(mp_bar, side, mp_size = Side(mp_bg, side) * mp / data->mp_max);
    hp = data->hp;
    SetSide(hp_bar, side, hp_size = float(Side(hp_bg, side) * hp / data->hp_max));
    SetSide(hp_di, side, hp_size);
    if (!sp_bar) return;
    sp = data->sp;
    if (sp_bg) SetSide(sp_bar, side, sp_size = data->sp_max > 0 ? Side(sp_bg, side) * sp / data->sp_max : 0);
}

void BattleHud::ResetHudFill() {
    REPLACEABLE(ResetHudFill);
    mp = data->mp;
    mp_bar->fillAmount(mp / data->mp_max);
    mp_size = mp_bar->fillAmount();
    hp = data->hp;
    hp_size = float(hp / data->hp_max);
    hp_bar->fillAmount(hp_size);
    hp_di->fillAmount(hp_size);
    StopAllRoutines();
    isRefresh = true;
    ResetSp();
}

void BattleHud::ResetSp() {
    REPLACEABLE(ResetSp);
    if (!sp_bar) return;
    sp = data->sp;
    sp_size = data->sp_max > 0 ? sp / data->sp_max : 0;
    AimShield();
    UpdateSpActive();
}

void BattleHud::ResetNegativeHp() {
    REPLACEABLE(ResetNegativeHp);
    if (!nHp_bar) return;
    negativeHp = nHp_size = 0;
    nHp_bar->fillAmount(0);
    nHp_bar->object->SetActive(false);
}

void BattleHud::UpdateLevel(int number) {
    REPLACEABLE(UpdateLevel, number);
    if (level) level->text(std::to_string(number));
}

void BattleHud::UpdateFaction(const std::string& faction) {
    REPLACEABLE(UpdateFaction, faction);
    static constexpr std::string_view factions[] = {"duoluo", "chaoren", "jixie", "ziran", "lvzhe", "shenming"};  // then all others
    if (Race) Race->Switch(int(std::ranges::find(factions, faction) - factions));
}

// ---- changes -------------------------------------------------------------------------------------------------------------------

double BattleHud::Clamp(double value, double min, double max) {
    REPLACEABLE_STATIC(Clamp, value, min, max);
    return value > max ? max : value >= min ? value : min;
}

float BattleHud::SizeFor(float share, const Ref<Image>& background) const {
    const Direction side = direction();
    return side == Direction::Fill ? share : std::ceil(share * Side(background, side));
}

void BattleHud::AimShield() {
    spFillHelp->SetFillTarget(hp_size + sp_size);
    spFillHelp->SetHorizontalChangeOriginLimit(hp_size);
}

void BattleHud::AnimateHp(int deltaHp, uint32_t from, uint32_t caster, int dmg) {
    REPLACEABLE(AnimateHp, deltaHp, from, caster, dmg);
    hp = Clamp(hp + data->InBarUnits(deltaHp), 0, data->hp_max);
    const float share = hp > 0 ? std::max(float(hp / data->hp_max), leastLivingShare) : 0;
    if (const Direction side = direction(); side == Direction::Fill) {
        hp_bar->fillAmount(hp_size = share);
        AimShield();
    } else if (side != Direction::Default) {
        SetSide(hp_bar, side, hp_size = SizeFor(share, hp_bg));
    }
    RefreshHpEffect();
}

void BattleHud::ModifyHp(uint32_t caster, double newHp) {
    REPLACEABLE(ModifyHp, caster, newHp);
    TakeHp(caster, newHp);
}
void BattleHud::TakeHp(uint32_t caster, double newHp) {
    const double value = Clamp(data->InBarUnits(newHp), 0, data->hp_max);
    if (value == hp) return;
    hp = data->hp = value;
    AnimateHp(0, 0, caster, 0);
}

void BattleHud::ModifyMaxHp(uint32_t caster, double maxhp) {
    REPLACEABLE(ModifyMaxHp, caster, maxhp);
    TakeMaxHp(caster, maxhp);
}
void BattleHud::TakeMaxHp(uint32_t caster, double maxhp) {
    const double maximum = std::max(1., data->InBarUnits(maxhp));
    double change = maximum - std::exchange(data->hp_max, maximum);
    if (change == 0) return;
    if (hp > maximum) {
        hp = data->hp = maximum;
        change = 0;
    }  // cut already: it isn't taken off again
    if (std::abs(change) <= INT32_MAX) AnimateHp(int(change), 0, caster, 0);
    else hp = data->hp = Clamp(hp + change, 0, maximum);
}

void BattleHud::AnimateMp(int deltaMp) {
    REPLACEABLE(AnimateMp, deltaMp);
    const float sum = mp + float(deltaMp);
    if (sum < 0) LogInfo(Format("<color=#ff0000>检测到异常能量变动</color>，变化：[{}] + [{}] = [{}]，修正为0", mp, deltaMp, sum));
    mp = std::max(sum, 0.f);
    if (direction() != Direction::Default) mp_size = SizeFor(Clamp01(mp / data->mp_max), mp_bg);
    RefreshMpEffect();
}

void BattleHud::AnimateSp(int deltaSp) {
    REPLACEABLE(AnimateSp, deltaSp);
    if (data->sp_max == 0) return LogError("Invalid sp max value");
    sp += float(deltaSp);
    if (!sp_bar) return;
    if (direction() == Direction::Fill) spFillHelp->SetFillTarget((sp_size = sp / data->sp_max) + hp_size);
    else if (direction() != Direction::Default && sp_bg) sp_size = SizeFor(sp / data->sp_max, sp_bg);
    UpdateSpActive();
}

void BattleHud::AnimateNegativeHp(double nHp) {
    REPLACEABLE(AnimateNegativeHp, nHp);
    if (data->hp_max == 0) return;
    negativeHp = std::max(0., negativeHp + nHp);
    nHp_size = float(std::min(negativeHp / data->hp_max, 1.));
}

void BattleHud::UpdateSpActive() {
    REPLACEABLE(UpdateSpActive);
    if (sp_bar) sp_bar->object->SetActive(sp > 0);
    if (sp_bg) sp_bg->object->SetActive(!(sp > 0));
}

// ---- every frame ---------------------------------------------------------------------------------------------------------------

void BattleHud::Update() {
    REPLACEABLE(Update);
    if (const Direction side = direction(); side == Direction::Fill) {
        if (hp_di->fillAmount() != Clamp01(hp_size) && std::exchange(isRefresh, false)) UpdateBgFill(hp_di);
        if (mp_bar->fillAmount() != mp_size) AnimateFill(mp_bar, mp_size);
        if (sp_bar) UpdateSpFill();
        UpdateNegativeBar();
    } else if (side != Direction::Default) {
        AnimateSide(hp_di, hp_bg, hp_size);
        AnimateSide(mp_bar, mp_bg, mp_size);
        if (sp_bar && sp_bg) AnimateSide(sp_bar, sp_bg, sp_size);
    }
    UpdateHudPosition();
}

void BattleHud::UpdateHudPosition() {
    REPLACEABLE(UpdateHudPosition);
    if (isBoss || !rect || !actorNode || !actorNode->card) return;  // it has no rectangle before it has started
    actorPosition = actorNode->card->GetAnchorPoint(transform) + Vector3::up * manager->headOffset;
    if (auto place = ShownAt(actorPosition, rect->parent(), BattleCamera)) rect->anchoredPosition(*place);
}

void BattleHud::UpdateNegativeBar() {
    if (!nHp_bar && sp_bar) {
        nHp_bar = Instantiate(sp_bar, sp_bar->transform->parent());
        nHp_bar->transform->SetParent(hp_bar->transform->parent());
        nHp_bar->color(negativeHpColor);
        nHp_bar->transform->SetFirst();
    }
    if (!nHp_bar) return;
    nHp_bar->object->SetActive(nHp_size > 0);
    nHp_bar->fillAmount(nHp_size);
}

void BattleHud::UpdateSpFill() {
    REPLACEABLE(UpdateSpFill);
    spFillHelp->UpdateFill();
}

void BattleHud::UpdateBgFill(Ref<Image> image) {
    REPLACEABLE(UpdateBgFill, image);
    StartRoutine(DelaySetImageFill(image));
}

Routine BattleHud::DelaySetImageFill(Ref<Image> image) {
    REPLACEABLE_ROUTINE(DelaySetImageFill, image);
    co_await Seconds(waitHpShowTime);
    while (image->fillAmount() != Clamp01(hp_size)) {
        co_await Seconds(trailingStep);
        AnimateFill(image, hp_size);
    }
    isRefresh = true;
}

float BattleHud::MoveTowards(float current, float target, float delta) {
    REPLACEABLE(MoveTowards, current, target, delta);
    return engine::MoveTowards(current, target, delta);
}

void BattleHud::AnimateSide(const Ref<Image>& bar, const Ref<Image>& background, float target) {
    const Direction side = direction();
    if (Side(bar, side) == target) return;
    if (side == Direction::Horizontal) AnimateWidth(bar->rectTransform(), Side(background, side), target);
    else AnimateHeight(bar->rectTransform(), Side(background, side), target);
}
void BattleHud::AnimateWidth(Ref<RectTransform> bar, float fullWidth, float target) {
    REPLACEABLE(AnimateWidth, bar, fullWidth, target);
    SetWidth(bar, MoveTowards(bar->rect().width, target, Style().animatSpeed * Time::frameTime() * fullWidth));
}
void BattleHud::AnimateHeight(Ref<RectTransform> bar, float fullHeight, float target) {
    REPLACEABLE(AnimateHeight, bar, fullHeight, target);
    SetHeight(bar, MoveTowards(bar->rect().height, target, Style().animatSpeed * Time::frameTime() * fullHeight));
}
void BattleHud::AnimateFill(Ref<Image> image, float target) {
    REPLACEABLE(AnimateFill, image, target);
    image->fillAmount(MoveTowards(image->fillAmount(), target, Style().animatSpeed * Time::frameTime()));
}

void BattleHud::SetSide(const Ref<Image>& bar, Direction side, float size) {
    if (side == Direction::Horizontal) SetWidth(bar->rectTransform(), size);
    else SetHeight(bar->rectTransform(), size);
}
void BattleHud::SetWidth(Ref<RectTransform> bar, float target) {
    REPLACEABLE(SetWidth, bar, target);
    bar->SetSizeKeepingAnchors(0, target);
}
void BattleHud::SetHeight(Ref<RectTransform> bar, float target) {
    REPLACEABLE(SetHeight, bar, target);
    bar->SetSizeKeepingAnchors(1, target);
}

// ---- the shield ----------------------------------------------------------------------------------------------------------------

void BattleHud::ImageFillHelp::SetFillTarget(float target) {
    REPLACEABLE(SetFillTarget, target);
    fillTarget = target;
}
void BattleHud::ImageFillHelp::SetHorizontalChangeOriginLimit(float limit) {
    REPLACEABLE(SetHorizontalChangeOriginLimit, limit);
    horizontalChangeOriginLimit = limit;
}
float BattleHud::ImageFillHelp::UpdateFillAmount(float current, float target, float delta) {
    REPLACEABLE(UpdateFillAmount, current, target, delta);
    return engine::MoveTowards(current, target, delta);
}

void BattleHud::ImageFillHelp::UpdateFill() {
    REPLACEABLE(UpdateFill);
    if (curFillAmount == fillTarget) return;
    curFillAmount = UpdateFillAmount(curFillAmount, fillTarget, animateSpeed * Time::frameTime());
    if (image->fillMethod() != Image::FillMethod::Horizontal)
        return LogError(Format("sp do not supported fill method:{}", EnumName(image->fillMethod())));
    const bool overflows = curFillAmount > 1;
    image->fillOrigin(overflows);
    if (overflows) image->transform->SetLast();
    else image->transform->SetFirst();
    fillAmount = !overflows ? curFillAmount : curFillAmount > animateMaxLimit ? 1 : Clamp01(curFillAmount - horizontalChangeOriginLimit);
    image->fillAmount(fillAmount);
}

// ---- effects and colours -------------------------------------------------------------------------------------------------------

// From the pool it comes as its last HUD has left it.
static void ShowAs(const Ref<Template>& original, const Ref<SceneObject>& object) {
    const auto wanted = original->GetComponentsInChildren<Graphic>(true), shown = object->GetComponentsInChildren<Graphic>(true);
    for (int i = 0; i < std::min(wanted.count(), shown.count()); ++i) {
        shown[i]->color(wanted[i]->color());
        const auto as = As<Image>(wanted[i]), image = As<Image>(shown[i]);
        if (as && image) image->sprite(as->sprite());
    }
    object->SetActive(true);
}

BattleHud::Pooled BattleHud::ShowEffect(const Ref<Template>& original, PoolType type, Vector3 offset) {
    auto shown = Base::GameObjectPool::GetPrefabPoolGameObject(original, type, root, false);
    if (!shown || !shown->gameObject) return nullptr;
    shown->transform()->localPosition(offset);
    shown->transform()->localScale(Vector3::one * hudEffectScale);
    shown->transform()->localRotation({});
    ShowAs(original, shown->gameObject);
    return shown;
}

void BattleHud::RefreshMpEffect() {
    REPLACEABLE(RefreshMpEffect);
    if (mp < data->mp_max) return GiveBack(effect, PoolType::MpEffect);
    if (effect || !Style().mpEffect) return;
    effect = ShowEffect(Style().mpEffect, PoolType::MpEffect, Style().mpEffectOffset);
    if (!effect) return;
    if (auto particles = effect->gameObject->GetComponent<ParticleSystem>()) particles->Play();
    BattleEvent::Raise(BattleEvent::OnBattleMpMaxCallback, this);
}

// The handler of full MP may have cleared the battle, and the data with it.
void BattleHud::RefreshHpEffect() {
    REPLACEABLE(RefreshHpEffect);
    if (!data || !(data->hp_max > 0)) return;
    RefreshHPWarningEffect();
    RefreshHPWarningBlink();
}

bool BattleHud::HpIsLow() const { return float(hp / data->hp_max) < Style().hpWarningMinLimit; }

void BattleHud::RefreshHPWarningEffect() {
    REPLACEABLE(RefreshHPWarningEffect);
    if (!Style().hpWarningEffect) return;
    if (!HpIsLow()) GiveBack(hpWarningEffect, PoolType::HudEffect);
    else if (!hpWarningEffect) hpWarningEffect = ShowEffect(Style().hpWarningEffect, PoolType::HudEffect, Style().hpWarningEffectOffset);
}

void BattleHud::RefreshHPWarningBlink() {
    REPLACEABLE(RefreshHPWarningBlink);
    if (!Style().enableHpWarningBlink || HpIsLow() == isHpBlinking) return;
    isHpBlinking = !isHpBlinking;
    for (auto& entry : List(hpBlinkGraphics)) {
        if (!entry.graphic) continue;
        if (entry.showModel == ShowModel::Trigger) entry.graphic->object->SetActive(isHpBlinking);
        const auto present = entry.graphic->material();
        if (!present || !present->HasProperty(blinkProperty)) continue;
        if (isHpBlinking) Blink(entry);
        else if (hpBlinkDefSetting.contains(entry.graphic)) entry.graphic->material(hpBlinkDefSetting[entry.graphic].defMaterial);
    }
}

void BattleHud::Blink(const GraphicShowType& entry) {
    const auto present = entry.graphic->material();
    auto& setting = hpBlinkDefSetting.try_emplace(entry.graphic, GraphicShowType{entry.showModel, entry.graphic, present, entry.material})
                        .first->second;
    if (present != setting.defMaterial) Destroy(present);
    if (!setting.material || setting.material->dying()) setting.material = setting.defMaterial->Copy();
    setting.material->SetFloat(blinkProperty, 1);
    setting.material->EnableKeyword("UI_BLINK");
    entry.graphic->material(setting.material);
}

void BattleHud::SetBarColor(Color color) {
    REPLACEABLE(SetBarColor, color);
    for (auto& graphic : GetComponentsInChildren<Graphic>(true)) graphic->color(color);
}

void BattleHud::SetAlpha(float alpha) {
    REPLACEABLE(SetAlpha, alpha);
    for (auto& graphic : GetComponentsInChildren<Graphic>(true)) graphic->alpha(alpha);
    if (effect && effect->gameObject) effect->gameObject->SetActive(alpha >= 0.5f);
}

void BattleHud::SetScale(Vector3 scale) {
    REPLACEABLE(SetScale, scale);
    transform->localScale(scale);
}

// ---- buff icons ----------------------------------------------------------------------------------------------------------------

BattleHud::Pooled BattleHud::NewIcon(const Ref<Role>& role) {
    constexpr Vector2 iconSize{22, 22};
    if (!manager->style || !Style().buffIcons) return nullptr;
    const auto anchor = manager->buffListDict.find(uint32_t(role->position));
    auto icon = Base::GameObjectPool::GetPrefabPoolGameObject(Style().buffTemplate, PoolType::BuffIcon,
                                                              anchor == manager->buffListDict.end() ? buffList : anchor->second, false);
    if (!icon || !icon->gameObject) return nullptr;
    const auto place = icon->transform();
    place->localRotation({});
    place->localPosition({place->localPosition().x, place->localPosition().y, 0});
    place->localScale(Vector3::one);
    if (auto box = As<RectTransform>(place)) box->sizeDelta(iconSize);
    ShowAs(Style().buffTemplate, icon->gameObject);
    return icon;
}

// Both sets count alike. These give the icon as it is afterwards, none when there is none.
template<class Key> static BattleHud::BuffIcon CountUp(std::map<Key, BattleHud::BuffIcon>& icons, const Key& key, auto make) {
    if (auto held = icons.find(key); held != icons.end()) {
        ++held->second.count;
        return held->second;
    }
    auto made = make();
    return made ? icons[key] = {made, 1} : BattleHud::BuffIcon();
}
template<class Outer, class Key>
static BattleHud::BuffIcon CountDown(std::map<Outer, std::map<Key, BattleHud::BuffIcon>>& set, Outer outer, const Key& key) {
    if (!set.contains(outer) || !set[outer].contains(key)) return {};
    if (auto& held = set[outer][key]; --held.count > 0) return held;
    GiveBack(set[outer].extract(key).mapped().icon, PoolType::BuffIcon);
    return {};
}
static void GiveAllBack(auto& set) {
    for (auto& [outer, icons] : std::exchange(set, {}))
        for (auto& [key, held] : icons) GiveBack(held.icon, PoolType::BuffIcon);
}

static void ShowBuff(const Ref<SceneObject>& object, const BattleHudStyle& style, const std::string& icon, int count) {
    if (!object) return;
    if (auto image = object->GetComponent<Image>(); image && !icon.empty()) {
        const auto sprite = style.buffIcons->GetSpriteByName(icon);
        if (!sprite) LogWarning(Format("{} has no icon \"{}\"", style.buffIcons->path, icon));
        image->sprite(sprite);
    }
    if (auto label = object->GetComponentInChildren<Text>(true)) {
        label->enabled(count > 1);
        label->text(std::to_string(count));
    }
}

void BattleHud::Remember(const std::function<void()>& change) {
    if (manager->loading) firstIcons.Add(change);
}

void BattleHud::AddBuff(Ref<Role> role, int buffID, const std::string& icon) {
    REPLACEABLE(AddBuff, role, buffID, icon);
    Remember([=, this] { AddBuff(role, buffID, icon); });
    const auto [shown, count] = CountUp(buffs[role->id], buffID, [&] { return NewIcon(role); });
    if (!shown) return;
    UpdateBuffGo(shown->gameObject, count == 1 ? icon : "", count);
    if (count == 1) ResetBuffColor(shown, Color::white);
}
void BattleHud::AddBuffArray(Ref<Role> role, int buffID, const std::string& icon) {
    REPLACEABLE(AddBuffArray, role, buffID, icon);
    Remember([=, this] { AddBuffArray(role, buffID, icon); });
    const auto [shown, count] = CountUp(buffsArray[buffID], icon, [&] { return NewIcon(role); });
    if (shown) UpdateBuffGoArray(shown->gameObject, count == 1 ? icon : "", count);
}

void BattleHud::RemoveBuff(uint32_t roleID, int buffID) {
    REPLACEABLE(RemoveBuff, roleID, buffID);
    Remember([=, this] { RemoveBuff(roleID, buffID); });
    if (const auto [shown, count] = CountDown(buffs, roleID, buffID); shown) UpdateBuffGo(shown->gameObject, "", count);
}
void BattleHud::RemoveBuffArray(uint32_t roleID, int buffID, const std::string& icon) {
    REPLACEABLE(RemoveBuffArray, roleID, buffID, icon);
    Remember([=, this] { RemoveBuffArray(roleID, buffID, icon); });
    if (const auto [shown, count] = CountDown(buffsArray, buffID, icon); shown) UpdateBuffGoArray(shown->gameObject, "", count);
}

void BattleHud::ClearAllBuff() {
    REPLACEABLE(ClearAllBuff);
    GiveAllBack(buffs);
}
void BattleHud::ClearAllBuffArray() {
    REPLACEABLE(ClearAllBuffArray);
    GiveAllBack(buffsArray);
}

void BattleHud::UpdateBuffGo(Ref<SceneObject> shown, const std::string& icon, int count) {
    REPLACEABLE(UpdateBuffGo, shown, icon, count);
    ShowBuff(shown, Style(), icon, count);
}
void BattleHud::UpdateBuffGoArray(Ref<SceneObject> shown, const std::string& icon, int count) {
    REPLACEABLE(UpdateBuffGoArray, shown, icon, count);
    ShowBuff(shown, Style(), icon, count);
}

void BattleHud::ResetBuffColor(Pooled icon, Color color) {
    REPLACEABLE(ResetBuffColor, icon, color);
    if (!icon || !icon->gameObject) return;
    if (auto image = icon->gameObject->GetComponent<Image>()) image->color(color);
    if (auto label = icon->gameObject->GetComponentInChildren<Text>(true)) label->color(color);
}

}
