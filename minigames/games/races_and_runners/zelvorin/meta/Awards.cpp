#include "minigames/games/races_and_runners/zelvorin/meta/Awards.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"

DESCRIBE(ZelvorinEnter::AwardTypeItem, engine::Component) { FIELDS(awardType) }
DESCRIBE(ZelvorinEnter::AwardTip, ZelvorinEnter::Dlg) {
    FIELDS(awardItemList, goldText, powText, trailMode, partentTrans, trailImage)
    METHODS(Btn_OnExitClick)
}

namespace ZelvorinEnter {

void GiveAward(AwardType type, int number) {
    auto take = [&](SkinType skin) {
        SkinMgr::Instance().AddSkin(number, skin);
        if (!SkinSys::Instance) return;
        SkinSys::Instance->SetSinComponent(skin);
        SkinSys::Instance->ChangeModeAni();
    };
    switch (type) {
    case AwardType::Gold: CurrencyMgr::Instance().AddCurrency(CurrencyType::Gold, number); break;
    case AwardType::Power: PowMgr::Instance().AddPow(number, true); break;
    case AwardType::Trailing: take(SkinType::Trailing); break;
    case AwardType::Gun: take(SkinType::Gun); break;
    case AwardType::PlayMode: take(SkinType::PlayBody); break;
    }
    UIMgr::Instance->ShowTip(UITipId::AwardTip, Factory::Create(AwardMessage{type, number}));
}

void ShowBody(Ref<SceneObject>& mode, Ref<Transform> parent, int index) {
    if (mode) Destroy(mode);
    mode = Tables()->_playerModeListConfig->GetMode(SkinMgr::Instance().GetPlayModeInfo(index).modeName);
    if (!mode || !parent) return;
    mode->transform->SetParent(parent, false);
    mode->transform->localPosition(Vector3::zero);
    mode->transform->localScale(Vector3::one);
}
Ref<Sprite> TrailIcon(int index) { return Tables()->_trailIconListConfig->GetSprite(SkinMgr::Instance().GetTrailingInfo(index).trailName); }
Ref<Sprite> GunIcon(int index) { return Tables()->_gunIconListConfig->GetSprite(SkinMgr::Instance().GetGunInfo(index).gunName); }

void AwardTip::OnEnable() {
    Dlg::OnEnable();
    Play(SoundType::AwardTip);
}

void AwardTip::OnParam(const Params& p) {
    const auto* message = p.Getobject<AwardMessage>();
    if (!message) return;
    _awardMessage = *message;
    for (auto& item : awardItemList) item->object->SetActive(item->awardType == message->awardType);
    const int number = message->number;
    switch (message->awardType) {
    case AwardType::Gold: goldText->text(Common::ConvertIntToString(number)); break;
    case AwardType::Power: powText->text(std::to_string(number)); break;
    case AwardType::Trailing:
        if (trailImage) trailImage->sprite(TrailIcon(number));
        if (!trailMode) break;
        for (auto [trail, palm] : {std::pair(&_trail_L, trailMode->palmLNode), {&_trail_R, trailMode->palmRNode}}) {
            if (*trail) Destroy(*trail);
            *trail = Tables()->_trailListConfig->GetMode(SkinMgr::Instance().GetTrailingInfo(number).trailName);
            if (*trail) (*trail)->transform->SetParent(palm, false);
        }
        trailMode->anim->CrossFade("dance");
        break;
    case AwardType::PlayMode: ShowBody(modeGo, partentTrans, number); break;
    case AwardType::Gun: break;
    }
}

void AwardTip::Btn_OnExitClick() {
    if (UIAnimPool::Instance && _awardMessage.awardType == AwardType::Gold) UIAnimPool::Instance->CreateGoldEffect();
    if (UIAnimPool::Instance && _awardMessage.awardType == AwardType::Power) UIAnimPool::Instance->CreatePowNumEffect();
    Close();
}

}
