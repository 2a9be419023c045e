#include "minigames/games/app_shell_a/torvenik/meta/ChooseItem.h"
#include "minigames/games/app_shell_a/torvenik/AIEnemy.h"
#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "minigames/games/app_shell_a/torvenik/SDKControl.h"
#include "minigames/games/app_shell_a/torvenik/meta/LevelDialogs.h"
#include "minigames/games/app_shell_a/torvenik/meta/Tables.h"

DESCRIBE(TorvenikEnter::ChooseItem::BuyITemType) { VALUES(Skill_0, Skill_1, Skill_2, Skill_3, Skill_4, Skill_5, Skill_6, Skill_7) }
DESCRIBE(TorvenikEnter::ChooseItem, engine::Component) {
    FIELDS(getBtn1, getBtn2, takenMark, textList, bg, icon, icon2, skillName)
    STATE(clickBool, buyITemType, index)
    METHODS(Init, BtnClick, ChangeBg, AddItem)
}

namespace TorvenikEnter {

static const SkillDetailedInfo& Tiers(ChooseItem::BuyITemType item) {
    const auto* tiers = ConfigManager::instance->skillDetailedConfig->GetInfo(int(item));
    if (!tiers || tiers->skillList.empty()) throw Error(Format("item {} has no tiers", int(item)));
    return *tiers;
}

float ChooseItem::Worth() const { return Tiers(buyITemType).skillList[index]; }

// The first offer always has the lowest tier.
void ChooseItem::Init(BuyITemType item) {
    buyITemType = item;
    const auto& tiers = Tiers(item);
    index = DrawByWeight(tiers.percentList, std::min(tiers.percentList.count(), tiers.skillList.count()) - 1);
    if (RunDlg::instance->firstBool) index = 0;
    const std::string worth = item == Skill_7 ? Format("{}s", Worth()) : Format("+{}{}", Worth(), item == Skill_4 ? "" : "%");
    for (auto& text : textList) {
        text->text(worth);
        text->transform->localScale(item == Skill_4 ? Vector3(0.8f, 0.8f, 1) : Vector3::one);
    }
    clickBool = false;
    ChangeBg();
    getBtn1->SetActive(true);
    getBtn2->SetActive(false);
    takenMark->object->SetActive(false);
    bg[1]->object->SetActive(false);
}

void ChooseItem::ChangeBg() {
    const auto& screen = *RunDlg::instance;
    const int item = int(buyITemType);
    static constexpr int Badges[] = {0, 2, 1, 2, 0, 0, 2, 0};
    const int frame = buyITemType == Skill_4 ? 3 : std::min(index + (item >= 5), 3);
    const auto* row = ConfigManager::instance->skillConfig->GetInfo(item);
    auto show = [](Ref<Image> image, Ref<Sprite> sprite) {
        image->sprite(sprite);
        image->SetNativeSize();
    };
    show(takenMark, screen.bgMaskList[frame]);
    for (int i = 0; i < 2; ++i) {
        show(bg[i], screen.bgSpriteList[frame]);
        show(icon[i], screen.spriteList[item]);
        show(icon2[i], screen.icon2SpriteList[Badges[item]]);
        if (row) skillName[i]->text(AppData::instance().English() ? row->englishName : row->chineseName);
    }
}

// The first is free; before a level there is no second until that has begun.
void ChooseItem::BtnClick(Ref<SceneObject> button) {
    PlaySound(SoundId::UIBtn);
    auto& screen = *RunDlg::instance;
    if ((button->name() != "GetBtn1" && button->name() != "GetBtn2") || screen.preventBtnBool || clickBool) return;
    if (screen.freeBool && screen.freeBool2) {
        screen.freeBool2 = false;
        screen.preventBtnBool = screen.firstBool;
        return AddItem();
    }
    SDKControl::Instance()->ShowAd(AdType::VIDEO, [self = Ref(this)](bool watched) {
        SDKControl::Instance()->TellWatched("additiveAD", watched);
        if (watched && self) self->AddItem();
    });
}

// A copy of the card flies to the hero.
void ChooseItem::AddItem() {
    clickBool = true;
    takenMark->object->SetActive(true);
    const auto copy = bg[1];
    const auto t = copy->transform;
    t->localPosition({});
    t->localScale(Vector3::one);
    copy->color(Color(1, 1, 1));
    copy->object->SetActive(true);
    const auto uiCamera = UIManager::instance->uiCamera;
    const Vector3 seen = PlayerControl::instance->mCamera->WorldToViewportPoint(PlayerControl::instance->attackHitPoint->position());
    const Vector3 to = uiCamera ? uiCamera->ViewportToWorldPoint(seen) : t->position();
    Tweens::ScaleTo(t, 0.f, 0.8f);
    Tweens::FadeTo(copy, 0.f, 1.3f);
    Tweens::MoveTo(t, to, 0.8f).OnComplete({this, &ChooseItem::Apply});
}

void ChooseItem::Apply() {
    auto& hero = *PlayerControl::instance;
    auto& screen = *RunDlg::instance;
    const float v = Worth(), share = v / 100;
    auto heal = [&](bool alsoMore) {
        const float n = std::ceil(hero.maxbloodVolume * share);
        if (alsoMore) hero.maxbloodVolume += n;
        hero.bloodVolume = std::min(hero.bloodVolume + n, hero.maxbloodVolume);
        hero.healthBar->Set(hero.maxbloodVolume, hero.bloodVolume);
        hero.Hp();
    };
    PlaySound(SoundId::ChooseItem);
    static constexpr int Effects[] = {Ef::AtkUp, Ef::Heal, Ef::Guarded, Ef::Heal, Ef::AtkUp, Ef::Skill, Ef::Skill, Ef::Skill};
    EfPool::instance->CreateItem(Effects[int(buyITemType)], hero.attackHitPoint->position());
    switch (buyITemType) {
    case Skill_0: hero.ATK_UP += share; break;
    case Skill_1:
        heal(true);
        hero.skill_1 += share;
        break;
    case Skill_2:
        hero.DAMAGE_REDUCE += share;
        hero.AddOtherHp(share);
        break;
    case Skill_3:
        heal(false);
        hero.skill_3 += share;
        break;
    case Skill_4: hero.ATK_HIKE = true; break;
    case Skill_5: hero.skill_5 = std::max(hero.skill_5, share); break;
    case Skill_6: hero.skill_6 = std::max(hero.skill_6, share); break;
    case Skill_7: hero.skill_7 = std::max(hero.skill_7, v); break;
    }
    PlaySound(SoundId::choose_pop_element_select);
    if (screen.firstBool) {
        if (auto banner = TopLevelsDlg::instance) banner->Alpha(0, 1.2f, false);
        screen.bg->SetActive(false);
        screen.btnStartObj->SetActive(false);
        screen.nowLv->object->SetActive(true);
        hero.mCameraMove(
            [] {
                PlayerControl::instance->uiPlayerCamera->SetActive(false);
                LetAllMove(true);
                RunDlg::instance->preventBtnBool = false;
                RunDlg::instance->ShowRunCountDown(true);
                RunDlg::instance->runCountDown->goTimeBool = true;
            },
            CameraState::Start);
    }
    screen.firstBool = screen.freeBool = false;
}

}
