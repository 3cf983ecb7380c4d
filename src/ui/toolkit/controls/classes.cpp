/*
 * Hands the display, feedback, layout, navigation, relay and selection components to the engine's
 * class list in a single call.
 */
#include "ui/toolkit/controls/classes.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/display/animated_values.h"
#include "ui/toolkit/controls/display/property_binding.h"
#include "ui/toolkit/controls/display/sprite_animations.h"
#include "ui/toolkit/controls/display/typewriter_effect.h"
#include "ui/toolkit/controls/display/ui_slider_colors.h"
#include "ui/toolkit/controls/display/ui_snapshot_point.h"
#include "ui/toolkit/controls/display/ui_text_list.h"
#include "ui/toolkit/controls/display/ui_tooltip.h"
#include "ui/toolkit/controls/feedback/active_animation.h"
#include "ui/toolkit/controls/feedback/button_feedback.h"
#include "ui/toolkit/controls/feedback/ui_image_button.h"
#include "ui/toolkit/controls/feedback/ui_play_animation.h"
#include "ui/toolkit/controls/feedback/ui_play_sound.h"
#include "ui/toolkit/controls/feedback/ui_play_tween.h"
#include "ui/toolkit/controls/layout/ui_anchor.h"
#include "ui/toolkit/controls/navigation/ui_key_binding.h"
#include "ui/toolkit/controls/navigation/ui_key_navigation.h"
#include "ui/toolkit/controls/relays/ui_button_activate.h"
#include "ui/toolkit/controls/relays/ui_button_message.h"
#include "ui/toolkit/controls/relays/ui_event_trigger.h"
#include "ui/toolkit/controls/relays/ui_forward_events.h"
#include "ui/toolkit/controls/selection/language_selection.h"
#include "ui/toolkit/controls/selection/ui_popup_list.h"
#include "ui/toolkit/controls/selection/ui_saved_option.h"
#include "ui/toolkit/controls/selection/ui_sound_volume.h"
#include "ui/toolkit/controls/selection/ui_toggle.h"
#include "ui/toolkit/controls/selection/ui_toggled.h"

namespace client {

// The function holds no state of its own, and the list is fixed when the program is built. A new
// control needs its header above and its name below. Some headers bring several:
// `animated_values.h` has three of the names and `sprite_animations.h` two.
void add_control_classes() {
    // Sorted by name, which makes a missing or doubled entry easy to spot. `FrameAnimation` is not
    // here because it is abstract: its two kinds are listed, and they register its members through
    // `describe_playing`. `PropertyReference` is not here either, being no component but a value
    // that `PropertyBinding` stores.
    engine::Classes::add<ActiveAnimation, AnimatedAlpha, AnimatedColor, AnimatedWidget,
                         LanguageSelection, PropertyBinding, TypewriterEffect, UI2DSpriteAnimation,
                         UIAnchor, UIButtonActivate, UIButtonKeys, UIButtonMessage, UIButtonOffset,
                         UIButtonRotation, UIButtonScale, UIEventTrigger, UIForwardEvents,
                         UIImageButton, UIKeyBinding, UIKeyNavigation, UIPlayAnimation, UIPlaySound,
                         UIPlayTween, UIPopupList, UISavedOption, UISliderColors, UISnapshotPoint,
                         UISoundVolume, UISpriteAnimation, UITextList, UIToggle,
                         UIToggledComponents, UIToggledObjects, UITooltip>();
}

}  // namespace client
