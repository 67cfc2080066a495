#pragma once

#include <functional>
#include <glm/vec2.hpp>
#include <string>
#include <vector>

#include "engine/scene/scene_object.h"

/// What the developers' pages are made of. A page is drawn anew in every frame, from its top to its bottom: each call
/// shows one thing and answers with what the player has done to it, so a page needs no objects and no handlers.
///
///     void DrawEditor() override {
///         if (Button("Echo")) SendEcho();
///         _voice = TextField("Voice", _voice);
///         _isOpen = StartCollapse("Items", _isOpen);
///         if (_isOpen)
///             for (const Item& item : _items) Label(item.name);
///         EndCollapse();
///     }
///
/// In `drive`, everything answers to its text: `tap Echo`, `tap Voice`, `type hello`, `tap Items`.
namespace game::kit::GameEditorUI {

void Label(std::string_view text);
void Box(std::string_view text);    ///< a headline
bool Button(std::string_view text); ///< true once after each click

// With a label before it. The answer is the value as it is now, which is to be passed the next time

std::string TextField(std::string_view label, const std::string& val);
int IntField(std::string_view label, int val);       ///< what isn't a number changes nothing
float FloatField(std::string_view label, float val); ///< never below 0
bool Toggle(std::string_view label, bool val);
float Slider(std::string_view label, float val, float minVal, float maxVal);
/// One of some names, by its index or by itself. They are shown while it is open.
int ListPicker(std::string_view label, int curPick, const std::vector<std::string>& enumNames, bool& isOpen);
std::string ListPicker(std::string_view label, std::string_view curPickString,
                       const std::vector<std::string>& enumNames, bool& isOpen);

// Groups, around what stands between the two calls

void StartRow(); ///< beside each other
void EndRow();
void StartGroup(); ///< on a plate of their own
void EndGroup();
void StartScroll(glm::vec2& position); ///< takes the room that is left, and scrolls
void EndScroll();
/// Below a headline that opens and closes them. The answer is whether they are to be drawn; the end follows in any
/// case.
bool StartCollapse(std::string_view label, bool open);
void EndCollapse();

void SeparatorWide();
void SeparatorMedium();
void SeparatorThin();

/// Leads back to the page before this one.
bool BackButton();

// For whoever shows pages

/// Draws into an object of the interface. What isn't drawn any more goes. An error ends the content and stands there
/// instead of the rest.
void Draw(engine::SceneObject& place, const std::function<void()>& content);
/// A button of the editor's bar.
bool PageButton(std::string_view name, float width, bool isOpen);

} // namespace game::kit::GameEditorUI
