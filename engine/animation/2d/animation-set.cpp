#include "engine/animation/2d/bone-player.h"
#include "engine/core/content.h"
#include "engine/data/record.h"
#include "engine/data/text.h"

DESCRIBE(engine::AnimationSet, engine::Asset) { STATE(clips) }

namespace engine {

// A second each, of a figure that looks to the right. They only turn and stretch it, so they suit any size.
constexpr const char* StockMotions = R"({
    "bob": {"loop": true, "curves": {"Body scale": {"x": [[0, 1], [0.5, 0.97], [1, 1]], "y": [[0, 1], [0.5, 1.05], [1, 1]]}}},
    "sway": {"loop": true, "curves": {"Body rotation": {"z": [[0, 0], [0.25, 8], [0.75, -8], [1, 0]]}}},
    "cheer": {"loop": true, "curves": {"Body scale": {"x": [[0, 1.1], [0.5, 0.9], [1, 1.1]], "y": [[0, 0.85], [0.5, 1.25], [1, 0.85]]}}},
    "spin": {"loop": true, "curves": {"Body rotation": {"z": [[0, 0], [0.25, -90], [0.5, -180], [0.75, -270], [1, -360]]}}},
    "lunge": {"curves": {"Body rotation": {"z": [[0, 0], [0.3, 12], [0.6, -22], [1, 0]]}, "Body scale": {"x": [[0, 1], [0.6, 1.2], [1, 1]]}}},
    "gulp": {"curves": {"Body scale": {"x": [[0, 1], [0.4, 0.9], [1, 1]], "y": [[0, 1], [0.4, 1.3], [1, 1]]}}},
    "flinch": {"curves": {"Body rotation": {"z": [[0, 0], [0.25, 25], [1, 0]]}}},
    "fall": {"curves": {"Body rotation": {"z": [[0, 0], [0.3, 25], [0.7, 90], [0.85, 82], [1, 90]]}}},
    "rise": {"curves": {"Body rotation": {"z": [[0, 90], [0.8, -6], [1, 0]]}}},
    "puff": {"curves": {"Body scale": {"x": [[0, 0.2], [0.5, 1.2], [1, 0]], "y": [[0, 0.2], [0.5, 1.2], [1, 0]]}}}
})";

static void Stretch(AnimationClip& clip, float seconds) {
    clip.length = seconds;
    for (auto& track : clip.tracks)
        for (auto& curve : track.parts)
            for (auto& key : curve.keys) {
                key.time *= seconds;
                key.inTangent /= seconds;
                key.outTangent /= seconds;
            }
}

// "lunge", "lunge 0.4", "lunge 0.4 loop"
static Ref<AnimationClip> StockMotion(const Json& json, const std::string& file) {
    static const Json stock = Json::Parse(StockMotions);
    auto words = Split(json.text(), " ");
    if (words.empty() || !stock.Has(words[0])) {
        std::string known;
        for (auto& motion : stock.members()) known += " " + motion.name;
        throw Error(Format("{}:{}: \"{}\" is no earlier animation, no clip and none of:{}", file, json.line, json.text(), known));
    }
    auto clip = AnimationClip::From(stock[words[0]], file);
    for (auto& track : clip->tracks) track.line = json.line;
    for (auto& word : std::span(words).subspan(1))
        if (word == "loop" || word == "once") clip->loop = word == "loop";
        else if (float seconds = float(ToNumber(word).value_or(0)); seconds > 0 && clip->length == 1) Stretch(*clip, seconds);
        else throw Error(Format("{}:{}: a motion takes its seconds, and \"loop\" or \"once\", not \"{}\"", file, json.line, word));
    return clip;
}

static Ref<Object> ReadAnimationSet(const std::string& bytes, const std::string& path) {
    auto set = New<AnimationSet>();
    Json all = Json::Parse(bytes, path);
    for (auto& [name, json] : all.members()) {
        Ref<AnimationClip> clip;
        if (!json.isText()) clip = AnimationClip::From(json, path);
        else if (set->clips.contains(json.text())) clip = set->clips[json.text()];
        else if (!json.text().ends_with(".anim")) clip = StockMotion(json, path);
        else if (clip = Load<AnimationClip>(json.text()); !clip) JsonReading{.file = path}.Warn(json, "no clip " + json.text());
        if (clip) set->clips[name] = clip;
    }
    return set;
}
static const Importer animationSets({".armature"}, classOf<AnimationSet>, ReadAnimationSet);

static const TemplateCheck bonesFit([](const Ref<Template>& root) {
    for (auto& player : root->GetComponentsInChildren<BonePlayer>(true))
        if (player->animations)
            for (auto& [name, clip] : player->animations->clips) CheckCurves(player->object, *clip);
});

}
