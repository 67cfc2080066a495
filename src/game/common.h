#pragma once

/// What most files of the game include, by the rule of `engine/common.h`.

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/machine/machine.h"
#include "engine/scene/collider.h"
#include "engine/tween/tween.h"
#include "engine/world/model_view.h"
#include "framework/common.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/sound/sound_service.h"
