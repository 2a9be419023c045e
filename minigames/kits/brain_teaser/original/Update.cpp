/*
 * Brings the game's files up to date and then launches it. DownloadView leads the way step by
 * step: server addresses if EnableGM is set, the old tables, the comparison, the player's consent,
 * the download, the launch. ResDownloader compares the server's lists with the local ones and
 * shares the changed files out among DownloadThreads, which report back under its lock. Each
 * finished file is recorded as it comes, so an interrupted update goes on where it stopped. A
 * failure leads to a notice whose button repeats the step that failed.
 */
#include "minigames/kits/brain_teaser/original/Update.h"
#include "engine/data/record.h"
#include "engine/device/app.h"
#include "minigames/kits/brain_teaser/original/Centres.h"
#include "minigames/kits/brain_teaser/original/Managers.h"
#include "minigames/kits/brain_teaser/original/assets/Tables.h"

DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::DownloadView, engine::Component) {
    STATICS(EnableGM)
    METHODS(StartGame, DownloadByStep)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::DownloadByStepManager, engine::Component) {}

namespace tqHalcyra::Plugins::Vorsane::VuCore {

using namespace PathConst;

static void Report(const std::string& type, Sdk::AnalysisCenter::Details details = {}) {
    Sdk::AnalysisCenter::Instance().TellCustom(type, details);
}

// ---- one thread --------------------------------------------------------------------------------------------------------------------

void DownloadThread::Start() {
    thread_ = std::thread([this] {
        for (auto& task : tasks_) {
            const std::string error = Fetch(task);
            // After a stop nothing more is reported. A file saved just before it stays unrecorded,
            // so the next comparison fetches it again. The lock is released before the parent
            // takes its own.
            if (std::lock_guard hold(lock_); stopped_) return;
            parent_.SetDownloadResult(task.name, error);
        }
    });
}
DownloadThread::~DownloadThread() {
    {
        // Ask replaces request_ under the same lock, so either the running request is aborted here
        // or Ask sees stopped_ and starts none. The lock must be gone before join, because the
        // thread needs it to finish.
        std::lock_guard hold(lock_);
        stopped_ = true;
        request_.Abort();
    }
    if (thread_.joinable()) thread_.join();
}

bool DownloadThread::Ask(const std::string& address, int64_t size) {
    std::lock_guard hold(lock_);
    if (stopped_ || !IsWebAddress(address)) return false;
    // The limit is the size that the list gives, so a longer answer isn't read to its end.
    request_ = WebRequest({.url = address, .connect = 10, .idle = 10, .limit = size_t(std::max<int64_t>(size, 0)), .compressed = false});
    return true;
}
std::string DownloadThread::Fetch(const Task& task) {
    const std::string address = parent_.GetBaseUrl() + task.name;
    // The slashes between folders must stay: "Lua%2Fx" goes back to "Lua/x".
    if (!Ask(parent_.GetBaseUrl() + Replace(EscapeWord(task.name), "%2F", "/"), task.size))
        return "download error,download file " + address + " is error";
    // Waited for without the lock, or the destructor couldn't get in to abort it.
    request_.Wait();
    const int status = request_->status;
    // A status of 0 means that no answer came; it is left to the network error below.
    if (status && status != 200 && status != 206) return address + " response is error : httpResponse.StatusCode  " + StatusName(status);
    // If more bytes arrived than the list gives, the message about the size is the fitting one, so
    // this one is passed over.
    if (request_->networkError && request_.received() <= task.size)
        return "download error" + request_->error + ",download file " + address + " is error";
    if (request_.received() != task.size)
        return address + " size is error : down is " + std::to_string(request_.received()) + "   server is " + std::to_string(task.size);
    return parent_.Save(task.name, request_->bytes);
}

// ---- comparing ---------------------------------------------------------------------------------------------------------------------

void ResDownloader::Clear() {
    // First of all, since this joins the threads: from here on nobody else touches the fields
    // below.
    threads_.clear();
    // Comparing alone can set unsaved_, before the player has agreed and before folder_ is set.
    // ended_ shows that a download was really under way.
    if (ended_ && unsaved_) Guarded(ASSET_INFO_FILE_NAME, [&] { SaveList(); });  // stopped on its way
    if (request_) std::exchange(request_, nullptr)->Clear();
    baseUrl_.clear();
    updates_.clear();
    downloadErrors_.clear();
    saveErrors_.clear();
    heldBack_ = unsaved_ = failed_ = false;
    size_ = 0;
    ended_ = 0;
}

void ResDownloader::Ask(const std::string& url, const std::string& otherUrl, void (ResDownloader::*answered)(const HTTPResponse&)) {
    HttpData data(url);
    if (!otherUrl.empty()) data.AddCandidateUrl(otherUrl);
    data.retryCount(1);
    // A failed request and an answer that can't be read end alike, in checked_ with a text. The
    // mode None means nothing then, and the receiver must look at the error first.
    request_ = std::make_shared<HTTPRequest>(data, [this, answered](const HTTPResponse& response) {
        std::string error = response.error;
        try {
            if (error.empty()) return (this->*answered)(response);
        } catch (const std::exception& bad) {  // a page that isn't what was asked for
            error = bad.what();
        }
        checked_(UpdateMode::None, error);
    });
    request_->Start();
}
template<class T> static T Read(const HTTPResponse& response) {
    const Json json = Json::Parse(response.data, response.Url);
    if (!json.isObject()) throw Error(response.Url + ": this is no description of files");
    return FromJson<T>(json);
}

void ResDownloader::CheckUpdateMode() {
    auto urls = UrlManager::Instance();
    if (!urls->IsCheckUpdate()) return checked_(UpdateMode::None, "");
    const std::string address = urls->GetUpdateUrl(false) + APP_INFO_FILE_NAME, other = urls->GetUpdateUrl(true);
    Report("AnalysisTypeGameResCompareBegin", {{"AnalysisParamResCompareUrl", address}});
    Ask(address, other.empty() ? "" : other + APP_INFO_FILE_NAME, &ResDownloader::ParseCheckUpdateMode);
}
void ResDownloader::ParseCheckUpdateMode(const HTTPResponse& response) {
    remoteInfo_ = Read<AppInfo>(response);
    const auto& local = ResourceLoad.GetLocalAppInfo();
    // The version goes first: with another app version the files aren't compared at all, because
    // the player needs a new app.
    if (remoteInfo_.appVersion != local.appVersion) return checked_(UpdateMode::UpdateApp, "");
    if (remoteInfo_.assetTotalHash == local.assetTotalHash) return checked_(UpdateMode::None, "");
    // Taken from the address that really answered, which may be the second one, so the list and
    // the files come from the same server as this description.
    baseUrl_ = response.Url.substr(0, response.Url.find(APP_INFO_FILE_NAME));
    Ask(baseUrl_ + ASSET_INFO_FILE_NAME, "", &ResDownloader::ParseCheckUpdateItems);
}
// The kinds of files, each with its list, and the folder that their names begin with.
struct Kind {
    // Names in the lists carry this folder in front, and it alone decides the kind of a file.
    std::string folder, list;
    List<AssetInfo> AssetTotalInfo::*files;
};
// The position here is also the index into local_, so ParseCheckUpdateItems, SetDownloadResult and
// SaveList all depend on one order.
static const Kind kinds[] = {{std::string(AB_DIR_NAME) + "/", "allAssetBundles", &AssetTotalInfo::allAssetBundles},
                             {"Lua/", "allLuaAsset", &AssetTotalInfo::allLuaAsset},
                             {"Release/", "needReleaseAsset", &AssetTotalInfo::needReleaseAsset}};
static size_t KindOf(const std::string& name) {
    auto kind = std::ranges::find_if(kinds, [&](auto& each) { return name.starts_with(each.folder); });
    if (kind == std::end(kinds)) throw Error(name + " belongs to no folder of the update");
    return size_t(kind - kinds);
}

void ResDownloader::ParseCheckUpdateItems(const HTTPResponse& response) {
    remote_ = Read<AssetTotalInfo>(response);
    const AssetTotalInfo local = AssetBundleManager.GetLocalAssetInfo();
    for (size_t i = 0; i < std::size(kinds); ++i)
        local_[i] = CheckUpdateList(local.*kinds[i].files, remote_.*kinds[i].files, ResourceLoad.GetResourceLevel());
    checked_(UpdateMode::UpdateRes, "");
}
std::vector<ResDownloader::Recorded> ResDownloader::CheckUpdateList(const List<AssetInfo>& local, const List<AssetInfo>& remote,
                                                                    int level) {
    std::map<std::string, std::string> hashes;
    for (auto& file : local) hashes.emplace(file.bundleName, file.hash);
    std::set<std::string> listed;
    for (auto& file : remote) {
        if (!listed.insert(file.bundleName).second) continue;  // of two with one name the first
        if (auto known = hashes.find(file.bundleName); known != hashes.end() && known->second == file.hash) continue;
        // Suppose the device's level is 1 and a changed file has level 2: it isn't fetched, and
        // heldBack_ keeps WriteToLocal from taking over the total hash, so that the next start
        // compares again.
        if (level < file.level) {
            heldBack_ = true;
        } else {
            updates_.Add(file);
            size_ += file.fileSize;
        }
    }
    // Changed files stay in with their old hash until the new one has been saved. A file that the
    // server dropped leaves the list, which must then be written even if nothing is fetched.
    std::vector<Recorded> kept;  // of the local ones those that the server still has
    for (auto& file : local)
        if (listed.contains(file.bundleName)) kept.push_back({file.bundleName, ToJson(file).Write()});
        else unsaved_ = true;
    return kept;
}

// ---- fetching ----------------------------------------------------------------------------------------------------------------------

void ResDownloader::StartUpdateRes() {
    folder_ = ResourceLoad.GetUpdateResPath();
    Report("AnalysisTypeGameResDownloadBegin", {{"AnalysisParamResDownloadUrl", baseUrl_}});
    ResourceLoad.MakePath();
    // Whole runs of files go to each thread, and the remainder to one more: 6 files make two
    // threads of 3, and 5 make three of 2, 2 and 1. The max keeps the division below from zero
    // when there is a single file.
    const int each = std::max(1, updates_.count() / 2);
    for (int i = 0; i < updates_.count(); ++i) {
        if (i % each == 0) threads_.push_back(std::make_unique<DownloadThread>(*this));
        threads_.back()->AddTask(updates_[i]);
    }
    // Started only when all tasks are handed out, because a running thread walks its tasks without
    // a lock.
    for (auto& thread : threads_) thread->Start();
}

// Runs on the download threads without lock_. It only reads remote_, folder_ and baseUrl_, which
// must not change while threads are running.
std::string ResDownloader::Save(const std::string& name, const std::string& bytes) const {
    try {
        const auto& [folder, list, files] = kinds[KindOf(name)];
        if (std::ranges::find(remote_.*files, name, &AssetInfo::bundleName) == (remote_.*files).end())
            throw Error(name + " isn't in " + list);
        // The folder is cut off the name and put in front again, so that the rest can be checked
        // against it: "Lua/../../x" would lead out and is refused.
        const auto path = PathBelow(folder_ + "/" + folder, name.substr(folder.size()));
        if (!path) throw Error(name + " leaves its folder");
        ResourceLoad.SaveFile(bytes, path->string());
        return "";
    } catch (const std::exception& error) {
        LogWarning(std::string("save file fail  message : ") + error.what());
        return baseUrl_ + name + " save is error";
    }
}

// Joins texts that were made when each file was recorded, since this runs often during a download.
// With two files A and B of the first kind the result is
// {"allAssetBundles":[A,B],"allLuaAsset":[],"needReleaseAsset":[]}. The caller holds lock_, or no
// thread is left.
void ResDownloader::SaveList() {
    std::string text;
    for (size_t i = 0; i < std::size(kinds); ++i) {
        text += (i ? "],\"" : "{\"") + kinds[i].list + "\":[";
        for (auto& file : local_[i]) text += (&file == &local_[i][0] ? "" : ",") + file.json;
    }
    ResourceLoad.SaveFile(text + "]}", folder_ + "/" + ASSET_INFO_FILE_NAME);
    // Reached only if saving didn't throw; otherwise the list still counts as unsaved and is tried
    // again.
    unsaved_ = false;
}
void ResDownloader::SetDownloadResult(const std::string& name, const std::string& error) {
    // Called from several threads; the lock covers the record, the error texts and the writing of
    // the list.
    std::lock_guard hold(lock_);
    auto fail = [&](std::string& errors, const std::string& line) {
        LogWarning(line);
        errors += line + "\n";
        failed_ = true;
    };
    if (error.empty()) {
        const size_t kind = KindOf(name);
        // The name is surely found, because Save has already refused those that aren't in the
        // remote list.
        const Recorded fresh{name, ToJson(*std::ranges::find(remote_.*kinds[kind].files, name, &AssetInfo::bundleName)).Write()};
        auto old = std::ranges::find(local_[kind], name, &Recorded::name);
        if (old == local_[kind].end()) local_[kind].push_back(fresh);
        else *old = fresh;
        unsaved_ = true;
    } else {
        fail(downloadErrors_, error);
    }
    const auto now = std::chrono::steady_clock::now();
    // Writing after each small file would be slow, so 100 milliseconds must lie between two saves.
    // The last result is saved regardless; it is recognised by ended_ + 1, as it isn't counted
    // yet.
    if (unsaved_ && (ended_ + 1 == updates_.count() || now - saved_ > std::chrono::milliseconds(100))) {
        saved_ = now;
        try {
            SaveList();
        } catch (const std::exception& bad) {
            fail(saveErrors_, std::string("record error ") + bad.what() + ", save file is error : " + name);
        }
    }
    // Counted last, so the count can't be full before the final save has been tried.
    ++ended_;
}

std::string ResDownloader::GetErrors() const {
    std::lock_guard hold(lock_);
    return downloadErrors_ + saveErrors_;
}

void ResDownloader::WriteToLocal() {
    if (failed_) return;
    // Still unsaved when nothing had to be fetched and the server merely dropped some files.
    if (unsaved_) failed_ = !Guarded(ASSET_INFO_FILE_NAME, [&] { SaveList(); });
    auto& local = ResourceLoad.GetLocalAppInfo();
    // The total hash stands for the complete set. Taking it over after a failure or with files
    // held back would make the next check answer that nothing is new.
    if (failed_ || heldBack_ || local.assetTotalHash == remoteInfo_.assetTotalHash) return;
    local.assetTotalHash = remoteInfo_.assetTotalHash;
    if (!ResourceLoad.SaveLocalAppInfo(local)) failed_ = true;
}

// ---- a run -------------------------------------------------------------------------------------------------------------------------

static std::string TextOf(const char* key) { return Localization::GetByKey(key); }

void DownloadView::Notice(const std::string& text, void (DownloadView::*again)(), const std::string& errors) {
    listener_->ShowTipView(text, TextOf("retry"), errors, Once([this, again] { (this->*again)(); }));
}
// An answer counts once, and only while nothing else has begun.
Callback<void()> DownloadView::Once(const std::function<void()>& answered) {
    // Each question takes a new number and so cancels the one before. If this is number 4, the
    // first press makes it 5, and a second press finds 5 instead of 4 and does nothing.
    return [self = Ref(this), question = ++question_, answered] {
        if (!self || self->question_ != question) return;
        ++self->question_;
        answered();
    };
}

void DownloadView::SetDownloadListener(const Ref<IDownloadListener>& listener) {
    listener_ = listener;
    // Begin may be called before there is a listener; it then only notes the type, and the run
    // starts here.
    if (waits_ && listener_) Begin(type_);
}
void DownloadView::StartGame() { Begin(DownloadType::GameUpdate); }
void DownloadView::DownloadByStep() { Begin(DownloadType::GameDownloadByStep); }

void DownloadView::Begin(DownloadType type) {
    type_ = type;
    waits_ = !listener_;
    if (waits_) return;
    // A run that is still going is ended first, so that its routines, request and threads can't
    // interfere with the new one.
    End();
    const bool starts = type == DownloadType::GameUpdate;
    if (!starts) ResourceLoad.UnloadAllResource();
    listener_->ShowUpdateView();
    // A download by step comes from a game that is already running, so it skips the server
    // addresses and the old tables.
    if (!starts) StartCheckUpdate();
    else if (EnableGM) HttpServerAddress();
    else StartCheckExtract();
}
void DownloadView::End() {
    ++question_;
    StopAllRoutines();
    downloading_ = false;
    if (request_) request_->Clear();
    // Waits for the download threads to finish, so the calling thread stands still until their
    // requests are aborted.
    down_.Clear();
}

void DownloadView::HttpServerAddress() {
    auto urls = UrlManager::Instance();
    HttpData data(urls->GetGameUrl() + "/api/update");
    data.method = EHttpMethod::Post;
    data.isEncrypt = false;
    data.AddPostData("gamekey", urls->GetGameKey());
    listener_->UpdateProgress(0, TextOf("request_account_server"));
    if (request_) request_->Clear();
    request_ = std::make_shared<HTTPRequest>(data, [this](const HTTPResponse& response) {
        std::string notice;
        try {
            if (!response.error.empty()) throw Error(response.error);
            const Json reply = Json::Parse(response.data, response.Url);
            const int code = response.data.empty() ? 0 : brainteaser::Parse::JsonValue<int>(reply["code"]);
            if (response.data.empty()) notice = "null";
            else if (code != 200) notice = Localization::GetByKey("server_error", code);
            else UrlManager::Instance()->ParseServerJson(reply["data"]);
        } catch (const std::exception& error) {
            notice = Localization::GetByKey("connect_update_server_fail", error.what());
        }
        // Outside the try, so that an error in the next step isn't shown as a failed connection.
        if (notice.empty()) StartCheckExtract();
        else Notice(notice, &DownloadView::HttpServerAddress);
    });
    request_->Start();
}

void DownloadView::StartCheckExtract() {
    listener_->UpdateProgress(0, TextOf("extract_res"));
    // Comes by twice on a first start: Extract sets isReleaseOk and calls this again, which then
    // goes on to the update.
    if (ResourceLoad.GetLocalAppInfo().isReleaseOk) StartCheckUpdate();
    else StartRoutine(Extract());
}
Routine DownloadView::Extract() {
    bool done = Guarded("the old tables", [] { FileUtils.SetAside(ResourceLoad.GetUpdateResPath() + "/db"); });
    // Gives the progress text a frame on the screen before the run goes on.
    co_await NextFrame();
    if (done) {
        auto& info = ResourceLoad.GetLocalAppInfo();
        info.isReleaseOk = true;
        done = ResourceLoad.SaveLocalAppInfo(info);
    }
    co_await EndOfFrame();
    if (done) StartCheckExtract();
    else Notice(TextOf("extract_error"), &DownloadView::StartCheckExtract);
}

void DownloadView::StartCheckUpdate() {
    downloading_ = false;
    ++question_;
    listener_->UpdateProgress(0, TextOf("check_update"));
    // Counters, errors and threads of an earlier try must be gone before the comparison starts to
    // add up sizes again.
    down_.Clear();
    down_.CheckUpdateMode();
}
void DownloadView::OnCheckEvent(ResDownloader::UpdateMode mode, const std::string& error) {
    if (!error.empty()) {
        Report("AnalysisTypeGameResCompareError", {{"AnalysisParamResCompareError", error}});
        return Notice(Localization::GetByKey("connect_update_server_fail", error), &DownloadView::StartCheckUpdate);
    }
    switch (mode) {
    case ResDownloader::UpdateMode::None:
        Report("AnalysisTypeGameResCompareSuccess");
        StartRoutine(Succeed());
        break;
    case ResDownloader::UpdateMode::UpdateApp:
        // Not limited to one answer: the run ends here, and the player may open the page as often
        // as needed.
        listener_->ShowConfirmView(TextOf("download_app_tips"), [] { App::OpenAddress(UrlManager::Instance()->GetForceUpdateUrl()); });
        break;
    case ResDownloader::UpdateMode::UpdateRes: {
        // The figure shown is 0.8 of the listed size: 10485760 bytes appear as 8.00.
        const std::string megabytes = Fill("{0:0.00}", double(down_.GetTotalUpdateSize()) * 0.8 / 1048576);
        listener_->ShowConfirmView(Localization::GetByKey("update_content", down_.GetUpdateNotice(), megabytes), Once([this] {
                                       downloading_ = true;
                                       down_.StartUpdateRes();
                                   }));
        break;
    }
    }
}

void DownloadView::Update() {
    if (!downloading_) return;
    if (down_.IsDownloadComplete()) DownloadEnd();
    else listener_->UpdateProgress(down_.GetProgress(), "");
}
void DownloadView::DownloadEnd() {
    // First, or Update would come here again in the next frame.
    downloading_ = false;
    // Before the question about errors, because writing the list or the app's description can fail
    // as well.
    down_.WriteToLocal();
    // Done after a failure too, since some files may have been replaced by then while their old
    // contents are still loaded.
    ResourceLoad.UnloadAllResource();
    StaticPool::Renew();
    listener_->ShowUpdateView();
    if (down_.IsDownloadError()) {
        Report("AnalysisTypeGameResDownloadError", {{"AnalysisParamResDownloadError", "download_file_error"}});
        // Trying again starts from the comparison, which skips the files that were recorded before
        // the failure.
        return Notice(TextOf("download_file_error"), &DownloadView::StartCheckUpdate, down_.GetErrors());
    }
    listener_->UpdateProgress(100, TextOf("enter_game"));
    Report("AnalysisTypeGameResDownloadSuccess");
    LogInfo("download success ");
    StartRoutine(Succeed());
}

Routine DownloadView::Succeed() {
    listener_->UpdateProgress(0, TextOf("enter_game"));
    co_await EndOfFrame();
    if (type_ == DownloadType::GameUpdate) co_await Launch();
    else listener_->ShowTipView(TextOf("download_success_tips"), TextOf("sure"), "", [] {});
}
Routine DownloadView::Launch() {
    LuaManager::Instance()->InitStart();
    GameManager::Instance()->InitLuaCall();
    co_await EndOfFrame();
    const int steps = listener_->GetLoadCount();
    for (int i = 1; i <= steps;) {
        // A step that isn't finished returns false and is asked again in the next frame. With no
        // steps the loop is skipped, and with it the division by their number.
        if (listener_->DoLoad(i)) ++i;
        listener_->UpdateProgress(i * 99 / steps, "");
        co_await EndOfFrame();
    }
    listener_->UpdateProgress(100, "");
    listener_->OnLoadDone();
}

void DownloadView::OnDestroy() {
    End();
    listener_ = nullptr;  // it may hold a notice's button, and with it this view
}

}
