#include "minigames/games/app_shell_a/quistam/RunLayer.h"
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"

DESCRIBE(QuistamEnter::RunLayer, shella::BaseLayer) {
    FIELDS(TeachUI, PauseUI, NormalInfo, BossInfo, daojishi, shootHead, headImage, text_X, text_Num, TipFonts, bulletDi, bulletList,
           content)
    FIELDS(point, c_point, n_point, diList, sliderList, hpSlider)
    STATE(UIbulletInfos, _index, Boss, maxHp, _timeScale)
    STATIC_ALIAS(_instance, instance)
    METHODS(OnBtnListener, GetBulletInfo, SetBulletList, ReduceBullet, SetTipFont, CheckSlider)
}
DESCRIBE(QuistamEnter::GameLayer, shella::BaseLayer) { METHODS(ShowDebug) }
DESCRIBE(QuistamEnter::RuningDlg, shella::BaseDlg) { METHODS(CloseClick) }
DESCRIBE(QuistamEnter::UIItem, engine::Component) {
    FIELDS(bulletShow, bulletAnima, buildText, buildSlider, buildBtn, buildAnima, lockBtn, lockAnima)
    STATE(buildIndex, buildPrice, lockIndex, id)
    METHODS(Info, restore)
}
DESCRIBE(QuistamEnter::UITalkType) { VALUES(Player, Enemy, Hostage) }
DESCRIBE(QuistamEnter::UITalkItem, QuistamEnter::Unit) {
    FIELDS(sprite_talks, offset)
    STATE(type, target, enemyItem, isPlay, timer, timerTime)
    METHODS(Info, OnDGPlay)
}
DESCRIBE(QuistamEnter::TipsItem, QuistamEnter::Unit) {
    STATE(timer)
    METHODS(Info, SetTipFont)
}
DESCRIBE(QuistamEnter::UIPool, engine::Component) {
    FIELDS(uiItemPrefab, uiTalkParents)
    STATE(uiItemList, tipsItemList, uiTalkItemList)
    STATIC_ALIAS(_instance, instance)
    METHODS(CreateItem, CreateTip, CreateUITalk, CreateBuildBtn, SetUIItemPos, RestoreAll)
}

namespace QuistamEnter {

// ---- a run's screen --------------------------------------------------------------------------------------------------------------

void RunLayer::OnShow(Value obj) {
    auto& player = *Player::instance;
    const int level = player._currentPoint;
    for (auto& hidden : {TeachUI, shootHead, PauseUI}) hidden->SetActive(false);
    bulletDi->SetActive(true);
    BaseLayer::OnShow(obj);
    const bool isBoss = player.isBoss;
    point->text(isBoss ? "Boss" : Format("第{}关", level));
    c_point->text(std::to_string(level));
    n_point->text(std::to_string(level + 1));
    PlaySound(SoundId::SoundRun);
    if (player.isRestart) {
        UIManager::instance->OnReset();
        daojishi->object->SetActive(true);
        UIManager::instance->When(daojishi, "daojishiAnima", [count = daojishi->object] { count->SetActive(false); });
    }
    player.StartRun();
    CheckSlider();
    Boss = RoadPool::instance->tempEnemy;
    NormalInfo->SetActive(!isBoss);
    BossInfo->SetActive(isBoss);
    if (isBoss && Boss) {
        maxHp = Boss->hp;
        hpSlider->fillAmount(1);
    }
    GetBulletInfo(player.bulletNum);
}

void RunLayer::OnHide(Callback<void()> callback) {
    PauseUI->SetActive(false);
    BaseLayer::OnHide(callback);
}

void RunLayer::Update() {
    const auto end = RoadPool::instance->End;
    if (end && _index < sliderList.count()) sliderList[_index]->fillAmount(Player::instance->transform->position().x / end->position().x);
}

void RunLayer::CheckSlider() {
    for (int i = 0; i < diList.count(); ++i) {
        const bool used = diList[i]->name().ends_with(std::to_string(RoadPool::instance->p_Num));
        diList[i]->SetActive(used);
        if (used) _index = i;
        sliderList[i]->fillAmount(0);
    }
}

void RunLayer::SetBulletList(int count) {
    bulletList->sizeDelta({28 * float(count), 38});
    As<RectTransform>(bulletDi->transform)->sizeDelta({28 * float(count) + 50, 49});
}

void RunLayer::GetBulletInfo(int count) {
    SetBulletList(count);
    for (auto& bullet : std::exchange(UIbulletInfos, {}))
        if (bullet) Destroy(bullet->object);
    for (int i = 0; i < count; ++i) UIbulletInfos.Add(UIPool::instance->CreateItem(3, content)->GetComponent<UIItem>());
    for (int i = 0; i < count; ++i) UIbulletInfos[i]->transform->localPosition({28 * (float(i) - 0.5f * float(count - 1)), 0, 0});
}

void RunLayer::ReduceBullet() {
    for (int i = UIbulletInfos.count(); i-- > 0;) {
        const auto bullet = UIbulletInfos[i];
        if (!bullet->bulletShow->activeSelf() || bullet->bulletAnima->IsPlaying("bulletHide")) continue;
        return UIManager::instance->When(bullet->bulletAnima, "bulletHide", [shown = bullet->bulletShow] {
            if (shown) shown->SetActive(false);
        });
    }
}

void RunLayer::SetTipFont(int fontIndex, Vector3 worldPosition, int number) {
    constexpr int Head = 2;
    const bool head = fontIndex == Head;
    for (auto& text : {text_X, text_Num}) {
        text->object->SetActive(head);
        if (head && TipFonts.count() > Head) text->font(TipFonts[Head]);
    }
    text_Num->text(std::to_string(number));
    headImage->sprite(GameInfo::instance->headSprites[fontIndex]);
    const auto icon = As<RectTransform>(shootHead->transform);
    UIManager::instance->SetUIItemPos(worldPosition, icon, Player::instance->mainCamera);
    const Vector2 at = icon->anchoredPosition();
    icon->anchoredPosition({head ? Clamp(at.x - 30, -250.f, 230.f) : Clamp(at.x, -270.f, 270.f), at.y + 150});
}

void RunLayer::ShowHit(int fontIndex, Vector3 worldPosition, int number) {
    shootHead->SetActive(false);
    SetTipFont(fontIndex, worldPosition, number);
    shootHead->SetActive(true);
}

void RunLayer::OnBtnListener(Ref<SceneObject> btn) {
    auto& player = *Player::instance;
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "PauseBtn") {
        if (Time::timeScale() == 0 || !player.gameStart) return;
        SoundManager::instance->PauseFoot();
        _timeScale = Time::timeScale();
        Time::timeScale(0);
        PauseUI->SetActive(true);
    } else if (btn->name() == "GoOnBtn") GoOn();
    else if (btn->name() == "ReturnMainBtn") {
        Time::timeScale(1);
        PauseUI->SetActive(false);
        UIManager::instance->OnReset();
        UIManager::instance->ShowLayer<MainLayer>();
    }
}

void RunLayer::GoOn() {
    if (!Player::instance->isJump) SoundManager::instance->UnPauseFoot();
    Time::timeScale(_timeScale);
    PauseUI->SetActive(false);
}

void RuningDlg::CloseClick() {
    UIManager::instance->ShowDlg<TopDlg>();
    UIManager::instance->ShowLayer<MainLayer>();
    object->SetActive(false);
}

// ---- pieces ----------------------------------------------------------------------------------------------------------------------

void UIItem::Info(int index) {
    constexpr int Bullet = 3;
    if (lockBtn) lockBtn->enabled(true);
    if (index == Bullet && bulletShow) bulletShow->SetActive(true);
}

Ref<SceneObject> UIPool::New(int id, Ref<Transform> parent) {
    auto made = Instantiate(uiItemPrefab[id], parent);
    made->transform->localScale({1, 1, 1});
    made->transform->localPosition({});
    made->transform->localRotation(Quaternion::identity);
    made->SetActive(true);
    return made;
}
Ref<SceneObject> UIPool::CreateItem(int id, Ref<Transform> parent) {
    auto made = New(id, parent);
    if (auto item = made->GetComponent<UIItem>()) item->Info(id);
    uiItemList.Add(made);
    return made;
}
void UIPool::SetUIItemPos(Vector3 worldPosition, Ref<RectTransform> rect) {
    UIManager::instance->SetUIItemPos(worldPosition, rect, Player::instance->mainCamera);
}
Ref<UIItem> UIPool::CreateBuildBtn(int id) { return CreateItem(id, transform)->GetComponent<UIItem>(); }

Ref<TipsItem> UIPool::CreateTip(Ref<Transform> parent, float x, float y, int fontIndex, int number) {
    auto tip = New(4, parent)->NeedComponent<TipsItem>();
    tip->transform->localPosition({x, y, 0});
    tip->Info(fontIndex, number);
    tipsItemList.Add(tip);
    return tip;
}

Ref<UITalkItem> UIPool::CreateUITalk(UITalkType type, Ref<Transform> target) {
    auto words = New(4, uiTalkParents)->GetComponent<UITalkItem>();
    words->transform->localScale({});
    words->Info(type, target);
    uiTalkItemList.Add(words);
    return words;
}

void UIPool::RestoreAll() {
    for (auto& item : std::exchange(uiItemList, {}))
        if (item) Destroy(item);
    for (auto& tip : std::exchange(tipsItemList, {}))
        if (tip) Destroy(tip->object);
    for (auto& words : std::exchange(uiTalkItemList, {}))
        if (words) Destroy(words->object);
}

// ---- words -----------------------------------------------------------------------------------------------------------------------

void UITalkItem::Info(UITalkType kind, Ref<Transform> who) {
    type = kind;
    target = who;
    enemyItem = who->GetComponent<EnemyItem>();
    if (enemyItem) enemyItem->uiTalkItem = this;
    isPlay = false;
    timerTime = Random::Range(0.5f, 1.2f);
    timer = 0;
}

void UITalkItem::OnDGPlay() {
    GetComponentInChildren<Image>()->sprite(sprite_talks[type == UITalkType::Hostage ? 2 : Random::Range(0, 2)]);
    Tweens::KillTarget(transform);
    Tweens::Sequence()
        .Append(Tweens::ScaleTo(transform, 1, 0.2f).SetEase(Ease::InOutBounce))
        .AppendInterval(1)
        .Append(Tweens::ScaleTo(transform, 0, 0.2f).SetEase(Ease::InOutBounce))
        .SetTarget(transform);
}

void UITalkItem::LateUpdate() {
    if (!enemyItem || !enemyItem->isShow) return;
    UIManager::instance->SetUIItemPos(target->position(), As<RectTransform>(transform), Player::instance->mainCamera, offset);
    if (type != UITalkType::Hostage || isPlay || (timer += Time::frameTime()) < timerTime) return;
    isPlay = true;
    OnDGPlay();
}

void UITalkItem::restore() {
    if (enemyItem) enemyItem->uiTalkItem = nullptr;
    if (auto pool = UIPool::instance) pool->uiTalkItemList.Remove(this);
    Unit::restore();
}

void TipsItem::Info(int fontIndex, int number) {
    timer = 1.1f;
    SetTipFont(fontIndex, number);
}
void TipsItem::SetTipFont(int fontIndex, int number) {
    const auto words = GetComponentsInChildren<Text>(true);
    for (auto& text : words) text->object->SetActive(fontIndex == 2);
    if (!words.empty()) words.Last()->text(std::to_string(number));
    if (auto icon = GetComponentInChildren<Image>()) icon->sprite(GameInfo::instance->headSprites[fontIndex]);
}
void TipsItem::Update() {
    if ((timer -= Time::frameTime()) >= 0) return;
    UIPool::instance->tipsItemList.Remove(this);
    restore();
}

}
