#pragma once
#include "engine/core/describe.h"

// Values as bytes in the published remoting record format (MS-NRBF): numbers, flags, texts, lists, maps by text, and file lists.
// Whatever else the bytes ask for is refused.
class BinaryFormat {
public:
    static std::string Serialize(const engine::Value& obj);
    static engine::Value Deserialize(const std::string& bytes, int index, int size);  // none for bad bytes, which the log tells
};
