#include "minigames/games/races_and_runners/zelvorin/meta/Daily.h"

DESCRIBE(ZelvorinEnter::TaskItem, engine::Component) {
    FIELDS(mesText, fillText, goldText, liftText, fillImage, skinImage, goldGo, liftGo, getGo, getHintGo, modeParent, getLoadSprite,
           loadSprite)
    STATE(taskIndex)
    METHODS(Refresh, Btn_OnGetAwardClick)
}
DESCRIBE(ZelvorinEnter::TaskDlg, ZelvorinEnter::Dlg) {
    FIELDS(itemGo, group, timeText)
    METHODS(Btn_OnExitClick)
}
DESCRIBE(ZelvorinEnter::DayType) { VALUES(One, Two, Three, Four, Five, Six, Seven) }
DESCRIBE(ZelvorinEnter::SignInItem, engine::Component) {
    FIELDS(dayType, dayText, mesText, goldIcon, powIcon, maskGo, selectGo, gouGo, trailImage, gunImage, loadImage, modeParent, loadSprites)
    METHODS(RevertData, Refresh, GetAwardClick, Btn_OnGetAwardClick)
}
DESCRIBE(ZelvorinEnter::SignInDlg, ZelvorinEnter::Dlg) {
    FIELDS(exitGo, doubleGo, normalGo, overGo, itemList)
    METHODS(InitItem, GetAward, Btn_OnGetAwardClick, Btn_OnDoubleGetAwardClick, CallBack, Btn_OnExitClick)
}

namespace ZelvorinEnter {

// ---- tasks -----------------------------------------------------------------------------------------------------------------------------

void TaskDlg::OnEnable() {
    for (auto& item : std::exchange(itemList, {})) Destroy(item);
    for (auto& task : TaskMgr::Instance().GetTaskDic()) {
        itemList.Add(Instantiate(itemGo, group));
        itemList.Last()->GetComponent<TaskItem>()->InitData(task.id);
        itemList.Last()->SetActive(true);
    }
    Dlg::OnEnable();
}
void TaskDlg::Update() {
    const Date now = Date::Now();
    timeText->text(Fill("下个任务倒计时: {0:D2}:{1:D2}:{2:D2}", 23 - now.hour, 59 - now.minute, 59 - now.second));
}

void TaskItem::InitData(int index) {
    taskIndex = index;
    Refresh();
}

int TaskItem::GetGoldNumber() {
    const int level = GameMgr::Instance().HeightestLevel();
    return level < 6 ? 200 : level <= 30 ? int(200 * std::pow(1.25f, float(level - 6))) : 2000 * level - 10000;
}
bool TaskItem::Full() const {
    const auto* task = TaskMgr::Instance().GetTaskList(taskIndex);
    return task && !task->claimed && task->progress >= TaskMgr::Instance().GetTaskInfo(taskIndex).taskNumber;
}
int TaskItem::Worth() const {
    const TaskInfo& info = TaskMgr::Instance().GetTaskInfo(taskIndex);
    return info.awardType == AwardType::Gold ? int(float(info.awardNumber) / 100 * float(GetGoldNumber())) : info.awardNumber;
}

void TaskItem::Refresh() {
    constexpr std::pair<const char*, const char*> Texts[] = {{"通过", "个关卡"}, {"观看视频广告", "次"}, {"收集", "金币"},
                                                             {"获得", "个皮肤"}, {"升级任意属性", "次"}, {"收集", "个钥匙"},
                                                             {"关卡复活", "次"}};
    const auto* task = TaskMgr::Instance().GetTaskList(taskIndex);
    if (!task) return;
    const TaskInfo& info = TaskMgr::Instance().GetTaskInfo(taskIndex);
    if (taskIndex >= 1 && taskIndex <= int(std::size(Texts)))
        mesText->text(Texts[taskIndex - 1].first + std::to_string(info.taskNumber) + Texts[taskIndex - 1].second);
    fillImage->fillAmount(float(task->progress) / float(std::max(info.taskNumber, 1)));
    fillText->text(Format("{}/{}", task->progress, info.taskNumber));

    const AwardType award = info.awardType;
    const bool open = !task->claimed;
    Show(goldGo, open && award == AwardType::Gold);
    Show(liftGo, open && award == AwardType::Power);
    Show(skinImage->object, open && (award == AwardType::Trailing || award == AwardType::Gun));
    Show(modeParent->object, open && award == AwardType::PlayMode);
    Show(getGo, !open);
    Show(getHintGo, open);
    if (award == AwardType::Gold) goldText->text(Common::ConvertIntToString(Worth()));
    if (award == AwardType::Power) liftText->text(std::to_string(Worth()));
    if (award == AwardType::Trailing) skinImage->sprite(TrailIcon(Worth()));
    if (award == AwardType::Gun) skinImage->sprite(GunIcon(Worth()));
    if (award == AwardType::PlayMode) ShowBody(mode, modeParent, Worth());

    auto look = [&](const Ref<Image>& image, const List<Ref<Sprite>>& sprites) {
        if (image && sprites.count() > 1) image->sprite(sprites[Full()]);
    };
    look(GetComponent<Image>(), loadSprite);
    look(getHintGo->GetComponent<Image>(), getLoadSprite);
}

void TaskItem::Btn_OnGetAwardClick() {
    if (!Full()) return;
    const int worth = Worth();
    TaskMgr::Instance().GetAward(taskIndex);
    GiveAward(TaskMgr::Instance().GetTaskInfo(taskIndex).awardType, worth);
    for (auto& row : transform->parent()->GetComponentsInChildren<TaskItem>()) row->Refresh();  // it may have moved another task on
}

// ---- the sign-in -----------------------------------------------------------------------------------------------------------------------

void SignInDlg::OnEnable() {
    InitItem();
    Dlg::OnEnable();
    auto& tasks = TaskMgr::Instance();
    const auto* today = tasks.GetSignInInfo(tasks.GetSignInNumber() + 1);
    const bool open = tasks.JudgeSignInCondition() && today;
    Show(exitGo, !open);
    Show(overGo, !open);
    Show(normalGo, open);
    Show(doubleGo, open && (today->awardType == AwardType::Gold || today->awardType == AwardType::Power));
}
void SignInDlg::InitItem() {
    const int week = TaskMgr::Instance().GetSignInNumber() / 7;
    for (int i = 0; i < itemList.count(); ++i) itemList[i]->InitData(week * 7 + i + 1, i + 1);
}

void SignInDlg::GetAward(int multiple) {
    const int today = TaskMgr::Instance().GetSignInNumber() + 1;
    for (auto& item : itemList)
        if (item->Row() == today) item->GetAwardClick(multiple);
    Show(normalGo, false);
    Show(doubleGo, false);
    Show(exitGo, true);
    Show(overGo, true);
    Close();
}
void SignInDlg::Btn_OnDoubleGetAwardClick() { SDKControl::ShowAd(AdType::VIDEO, "2", {this, &SignInDlg::CallBack}); }
void SignInDlg::CallBack(bool isSuccess) {
    Time::timeScale(1);
    if (!isSuccess) return;
    TaskMgr::Instance().UpdateTask(TaskMgr::WatchVideos, 1);
    GetAward(2);
}

void SignInItem::OnEnable() { ActionMgr::Instance().OnSignInRefreshAction.Add({this, &SignInItem::Refresh}); }
void SignInItem::OnDisable() { ActionMgr::Instance().OnSignInRefreshAction.Remove({this, &SignInItem::Refresh}); }

void SignInItem::InitData(int row, int index) {
    row_ = row;
    dayType = DayType(index);
    RevertData();
}

void SignInItem::RevertData() {
    constexpr const char* Days[] = {"第一天", "第二天", "第三天", "第四天", "第五天", "第六天", "第七天"};
    const int place = std::clamp(int(dayType), 1, 7) - 1;
    dayText->text(Days[place]);
    if (loadImage && place < loadSprites.count()) loadImage->sprite(loadSprites[place]);
    const SignInInfo* info = Info();
    if (!info) return;
    const AwardType award = info->awardType;
    Show(goldIcon, award == AwardType::Gold);
    Show(powIcon, award == AwardType::Power);
    Show(trailImage->object, award == AwardType::Trailing);
    Show(gunImage->object, award == AwardType::Gun);
    Show(modeParent->object, award == AwardType::PlayMode);
    Show(mesText->object, award == AwardType::Gold || award == AwardType::Power);
    if (award == AwardType::Gold) mesText->text("金币+" + Common::ConvertIntToString(info->number));
    if (award == AwardType::Power) mesText->text("体力+" + std::to_string(info->number));
    if (award == AwardType::Trailing) trailImage->sprite(TrailIcon(info->number));
    if (award == AwardType::Gun) gunImage->sprite(GunIcon(info->number));
    if (award == AwardType::PlayMode) ShowBody(mode, modeParent, info->number);
    Refresh();
}

bool SignInItem::IsToday() const { return row_ == TaskMgr::Instance().GetSignInNumber() + 1 && TaskMgr::Instance().JudgeSignInCondition(); }
void SignInItem::Refresh() {
    if (!Info()) return;
    const int taken = TaskMgr::Instance().GetSignInNumber();
    Show(gouGo, row_ <= taken);
    Show(selectGo, IsToday());
    Show(maskGo, row_ > taken && !IsToday());
}
void SignInItem::GetAwardClick(int mul) {
    if (!Info() || !IsToday()) return;
    const SignInInfo info = *Info();
    const bool counts = info.awardType == AwardType::Gold || info.awardType == AwardType::Power;
    GiveAward(info.awardType, info.number * (counts ? mul : 1));
    TaskMgr::Instance().GetSignInAward();
    ActionMgr::Instance().OnSignInRefreshAction();
}

}
