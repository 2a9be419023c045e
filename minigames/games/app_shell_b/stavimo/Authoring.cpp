#include "minigames/games/app_shell_b/stavimo/Authoring.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/math/random.h"
#include "engine/net/web.h"
#include "framework/util/BundleFolders.h"

DESCRIBE(StavimoEnter::GroundRank, engine::Component) { METHODS(Rank) }
DESCRIBE(StavimoEnter::blockCount, engine::Component) {
    FIELDS(block_count, blockHight)
    METHODS(blockAdd)
}
DESCRIBE(DemoEnter::GameDataDemo) { FIELDS(gold, score) }

namespace StavimoEnter {

void GroundRank::Rank() {
    for (auto& part : GetComponentsInChildren<Transform>(true)) {
        if (part->object->tag != "block") continue;
        const Vector3 at = part->localPosition();
        part->localPosition({std::nearbyint(at.x), at.y, std::nearbyint(at.z)});
        part->Rotate({0, 90.f * float(Random::Range(0, 4)), 0}, true);
    }
}

void blockCount::blockAdd() {
    Ref<Transform> block;
    for (auto& part : GetComponentsInChildren<Transform>(true))
        if (part->name() == "blockObj") block = part;
    if (!block) return;
    for (int i = 0; i < block_count; ++i)
        Instantiate(block->object, block->position() + Vector3(0, blockHight * float(i), 0), block->rotation(), block->parent());
}

AIConfigurationReader::Sections AIConfigurationReader::Load(const std::string& aiConfigFile) {
    const WebRequest request({.url = Dravo::Base::FileAddress(App::packagePath() + "/" + aiConfigFile)});
    request.Wait();
    if (!request->ok()) throw Error("AI配置文件读取异常");
    return BuildDic(request->bytes);
}

AIConfigurationReader::Sections AIConfigurationReader::BuildDic(const std::string& lines) {
    Sections sections;
    Sections::mapped_type* section = nullptr;
    for (auto& each : Split(lines, "\n")) {
        const std::string line(Trim(each));
        if (line.empty()) continue;
        bool sound;
        if (line[0] == '[') {
            const auto end = line.find(']');
            const auto [added, isNew] = sections.try_emplace(line.substr(1, end - 1));
            section = &added->second;
            sound = isNew && end != std::string::npos;
        } else {
            const auto parts = Split(line, ">");
            sound = section && parts.count() > 1 && section->emplace(Trim(parts[0]), Trim(parts[1])).second;
        }
        if (!sound) throw Error("not a line of settings: " + line);
    }
    return sections;
}

}
