#pragma once
#include "minigames/games/block_and_path/wisperlo/Kit.h"
#include "minigames/kits/small/Entries.h"

// Drag the corners of a ring until it matches the outline on a board; saws then run along it and cut the shape out.
namespace Wisperlo {

class WisperloEnter : public kits::LoggingEntry, public tq::Singleton<WisperloEnter> {
public:
    static inline float bgmVolume = 1, effectVolume = 1;  // the host sets them

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;  // the same level again, with another ring
    void Success();

private:
    void EndPlay() override;
    void PlayOnceBuilt(bool isReset);
};

}
