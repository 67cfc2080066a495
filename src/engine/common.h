#pragma once

/// What most files include, compiled once. The framework and the game have such a header, too, with that of the layer
/// below in it; all above use the game's.
/// Whoever changes something in it compiles the layer anew, and all above: so only what half of its files include
/// anyway belongs here, and nothing that changes every week. Files still name all that they use.

#include <fmt/format.h>

#include <algorithm>
#include <any>
#include <array>
#include <bitset>
#include <chrono>
#include <cmath>
#include <deque>
#include <filesystem>
#include <functional>
#include <glm/glm.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <ranges>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <variant>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/inject/container.h"
#include "engine/record/fields.h"
#include "engine/scene/scene_object.h"
