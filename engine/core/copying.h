#pragma once
#include <memory>

namespace engine {

// Keeps at home, while it is held, what stands elsewhere for now. Objects of a scene are copied so.
inline std::shared_ptr<void> (*AtHomeForCopy)() = nullptr;

}
