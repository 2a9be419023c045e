#pragma once
#include "engine/net/web.h"
#include "minigames/kits/brain_teaser/original/Manager.h"
#include "minigames/kits/brain_teaser/original/assets/Resources.h"
#include "minigames/kits/brain_teaser/original/tools/Requests.h"
#include <thread>

// Brings the game's files up to date with its server before the game starts.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

// The game's side: its update screen, and what it loads at the start.
class IDownloadListener {
public:
    virtual ~IDownloadListener() = default;
    virtual int GetLoadCount() = 0;
    virtual bool DoLoad(int step) = 0;  // 1 is the first; false: again in the next frame
    virtual void OnLoadDone() = 0;
    virtual void ShowUpdateView() = 0;
    virtual void UpdateProgress(int percent, const std::string& what) = 0;
    virtual void ShowTipView(const std::string& tip, const std::string& button, const std::string& error, const Callback<void()>& sure) = 0;
    virtual void ShowConfirmView(const std::string& notice, const Callback<void()>& sure) = 0;
};

class ResDownloader;

// Fetches some files, one after the other, on a thread of its own.
class DownloadThread {
public:
    explicit DownloadThread(ResDownloader& parent) : parent_(parent) {}
    ~DownloadThread();  // what it is fetching is dropped
    void AddTask(const AssetInfo& file) { tasks_.push_back({file.bundleName, file.fileSize}); }
    void Start();

private:
    struct Task {
        std::string name;
        int64_t size;
    };
    std::string Fetch(const Task& task);  // "", or what went wrong
    bool Ask(const std::string& address, int64_t size);

    ResDownloader& parent_;
    std::vector<Task> tasks_;
    std::thread thread_;
    std::mutex lock_;  // of these two
    bool stopped_ = false;
    WebRequest request_;
};

// Compares the app's files with the server's and fetches what differs. What has arrived is recorded several times a second, so that a run
// which was cut off is gone on with.
class ResDownloader {
public:
    enum class UpdateMode {
        None,
        UpdateApp,  // the app itself is too old
        UpdateRes   // the files to fetch are known
    };
    using UpdateCheckCall = std::function<void(UpdateMode mode, const std::string& error)>;

    explicit ResDownloader(UpdateCheckCall checked) : checked_(std::move(checked)) {}
    void Clear();
    void CheckUpdateMode();
    void StartUpdateRes();
    void WriteToLocal();

    // These are for any thread.
    std::string Save(const std::string& name, const std::string& bytes) const;  // "", or what went wrong
    void SetDownloadResult(const std::string& name, const std::string& error);
    const std::string& GetBaseUrl() const { return baseUrl_; }

    int GetProgress() const { return updates_.empty() ? 0 : ended_ * 100 / updates_.count(); }  // in percent
    bool IsDownloadComplete() const { return ended_ == updates_.count(); }
    bool IsDownloadError() const { return failed_; }
    std::string GetErrors() const;  // a line for each
    int64_t GetTotalUpdateSize() const { return size_; }
    const std::string& GetUpdateNotice() const { return remoteInfo_.updateNotice; }

private:
    void Ask(const std::string& url, const std::string& otherUrl, void (ResDownloader::*answered)(const HTTPResponse&));
    void ParseCheckUpdateMode(const HTTPResponse& response);
    void ParseCheckUpdateItems(const HTTPResponse& response);
    // A file that the app has, as "assetinfo.json" tells of it. Writing all anew for each that arrives takes longer than fetching them.
    struct Recorded {
        std::string name, json;
    };
    std::vector<Recorded> CheckUpdateList(const List<AssetInfo>& local, const List<AssetInfo>& remote, int level);
    void SaveList();

    UpdateCheckCall checked_;
    std::shared_ptr<HTTPRequest> request_;
    AssetTotalInfo remote_;
    std::array<std::vector<Recorded>, 3> local_;  // one for each kind of file
    AppInfo remoteInfo_;
    std::string baseUrl_, folder_;
    List<AssetInfo> updates_;
    bool heldBack_ = false;  // some files are for a higher level than the player's
    bool unsaved_ = false;   // the list isn't on disk as it is here
    int64_t size_ = 0;

    mutable std::mutex lock_;  // of what the threads report, and of local_ meanwhile
    std::atomic<int> ended_ = 0;
    std::chrono::steady_clock::time_point saved_;  // the list, last; each time costs as much as a file
    std::atomic<bool> failed_ = false;
    std::string downloadErrors_, saveErrors_;
    List<std::unique_ptr<DownloadThread>> threads_;  // last: they end before the rest goes
};

// A run of the update. Every notice has a button that tries the failed stage again.
class DownloadView : public Component {
public:
    static inline bool EnableGM = false;  // first asks the game server for the addresses

    void SetDownloadListener(const Ref<IDownloadListener>& listener);  // a run that was started waits for it
    void StartGame();                                                  // ends by starting the game
    void DownloadByStep();                                             // fetches what a higher level has set free

    void Update() override;
    void OnDestroy() override;

private:
    enum class DownloadType { GameUpdate, GameDownloadByStep };
    void Begin(DownloadType type);
    void End();  // of the run that is under way
    void HttpServerAddress();
    void StartCheckExtract();
    Routine Extract();
    void StartCheckUpdate();
    void OnCheckEvent(ResDownloader::UpdateMode mode, const std::string& error);
    void DownloadEnd();
    Routine Succeed();
    Routine Launch();
    void Notice(const std::string& text, void (DownloadView::*again)(), const std::string& errors = {});
    Callback<void()> Once(const std::function<void()>& answered);

    Ref<IDownloadListener> listener_;
    DownloadType type_ = DownloadType::GameUpdate;
    bool waits_ = false, downloading_ = false;
    int question_ = 0;  // that the player may answer
    std::shared_ptr<HTTPRequest> request_;
    ResDownloader down_{[this](auto mode, const std::string& error) { OnCheckEvent(mode, error); }};
};

// Fetches, as soon as it has a listener, what was held back.
class DownloadByStepManager : public Component {
public:
    void Awake() override { object->AddComponent<DownloadView>()->DownloadByStep(); }
};

}
