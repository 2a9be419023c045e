#pragma once
#include "engine/draw/sprite.h"

namespace engine {
struct AssetRequest;
class BundleRequest;
}

namespace Dravo::Script {
using namespace engine;

// Web requests of the scripts. They end with the component; a callback is called at most once.
class HTTPReq : public Component {
public:
    using Text = Callback<void(const std::string& text)>;  // "" after a failure
    using Bytes = Callback<void(const std::string& bytes, bool failed)>;
    using Answer = Callback<void(const std::string& text, const std::optional<std::string>& error, const std::string& bytes)>;

    void RequestRecord(const std::string& url, Text callback);
    void RequestRecord_Raw(const std::string& url, Bytes callback);
    void RequestRecord_Timeout(const std::string& url, int timeout, Answer callback);
    void RequestFriendsRecords(const std::string& url, const List<std::string>& roleids, Text callback);
    void HttpPostJson(const std::string& url, const std::string& jsonData, Answer callback);
    // Pictures stay for the component's life, so that each is fetched once. A failure calls nothing.
    void DownLoadImage(const std::string& url, Callback<void(Ref<Sprite>)> callback);
    void DownLoadRawImage(const std::string& url, Callback<void(Ref<Texture>)> callback);
    // Waits for what the engine does meanwhile: a SceneLoad, AssetRequest or BundleRequest.
    RoutineHandle StartEngineRoutine(std::shared_ptr<SceneLoad> asyOperation, Callback<void()> callback);
    RoutineHandle StartEngineRoutine(std::shared_ptr<AssetRequest> asyOperation, Callback<void()> callback);
    RoutineHandle StartEngineRoutine(std::shared_ptr<BundleRequest> asyOperation, Callback<void()> callback);

    std::map<std::string, Ref<Sprite>> downSpriteDic;
    std::map<std::string, Ref<Texture>> downRawImageDic;

    // What these start.
    Routine Req(std::string url, Text callback);
    Routine Req_Raw(std::string url, Bytes callback);
    Routine Req_Timeout(std::string url, int timeout, Answer callback);
    Routine ReqPost(std::string url, List<std::string> roleids, Text callback);
    Routine PostJson(std::string url, std::string jsonData, Answer callback);
    Routine DownSprite(std::string url, Callback<void(Ref<Sprite>)> callback);
    Routine DownRawImage(std::string url, Callback<void(Ref<Texture>)> callback);
    Routine CorotineHandler(std::shared_ptr<SceneLoad> asyOperation, Callback<void()> callback);
    Routine CorotineHandler(std::shared_ptr<AssetRequest> asyOperation, Callback<void()> callback);
    Routine CorotineHandler(std::shared_ptr<BundleRequest> asyOperation, Callback<void()> callback);
};

}
