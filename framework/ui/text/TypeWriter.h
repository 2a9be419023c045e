#pragma once
#include "engine/core/asset.h"
#include "engine/device/video.h"
#include "engine/ui/graphic.h"

// Texts that change over time: typed letter by letter or shown as subtitles in step with a film, or running to and fro.
namespace UI {
using namespace engine;

class TypeWriter : public Component {
public:
    Ref<Text> text;
    int langID = 0;       // 0: what stands in the text already
    float textSpeed = 0;  // seconds of film for the whole text
    Ref<VideoPlayer> player;
    float playTime = 0, fadeTime = 0, fadeLength = 0;
    double lastTime = 0, deltaTime = 0;  // of the film

    void Play();
    void Fade();
    void SetTextAlpha(float alpha);
    Routine PlayWork(std::string context);
    Routine FadeWork(float time);
    void Player_started(Ref<VideoPlayer> source);

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    RoutineHandle typing_, fading_;
    std::string whole_, typed_;  // what is being typed, and what stands there of it
};

}

namespace Dravo::UI {
using namespace engine;

class SubtitleData : public DataAsset {
public:
    struct Data {
        int start = 0, end = 0;  // milliseconds of the film
        std::string text;
    };
    Ref<Font> font;
    int fontSize = 0;
    FontStyle fontStyle = FontStyle::Normal;
    std::string lang;
    List<Data> data;  // in the order of time
};

class SubtitlePlayer : public Component {
public:
    Ref<Text> text;
    int offset = 0;  // milliseconds, added to each line's times
    Ref<SubtitleData> subtitle;
    int fade = 100;
    Ref<VideoPlayer> player;

    void Play(Ref<SubtitleData> subtitle);
    void Stop();
    Routine PlayWork(Ref<SubtitleData> subtitle);
    void Player_started(Ref<VideoPlayer> source);
    void Player_errorReceived(Ref<VideoPlayer> source, std::string message);

    void Awake() override;
    void OnDestroy() override;
};

// A text wider than its parent runs to its end, and back.
class FlowText : public Component {
public:
    enum class EmoveStatus { left, right };
    static constexpr float c_moveSpeed = 30;
    static constexpr float _wait = 0.8f;  // seconds before it begins, and at each end
    Ref<Text> _text;
    Ref<RectTransform> _parent, _tr;
    EmoveStatus _status = EmoveStatus::left;
    float _delaytTime = 0;  // a further hold, for scripts to set
    RoutineHandle _flowAni;

    std::string text() const;
    void text(const std::string& v);
    void UpdateStatus();
    Routine Flow();

    void CopiedFrom(const Component& c) override { rest_ = static_cast<const FlowText&>(c).rest_; }
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<Text> Label() const { return _text || !object ? _text : GetComponent<Text>(); }  // also before it has been active
    void Run();
    std::optional<float> rest_;  // where a text that fits stands, while this one doesn't
};

}
