/*
 * Registers the atlas, its sprite data and the image widgets, abstract bases included, with the
 * engine's class list in one call, so that their descriptions are known to it.
 */
#include "ui/toolkit/sprites/classes.h"

#include "engine/object/describe.h"
#include "ui/toolkit/sprites/dynamic_image_source.h"
#include "ui/toolkit/sprites/ui_2d_sprite.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_ex_frame_a_sprite.h"
#include "ui/toolkit/sprites/ui_line.h"
#include "ui/toolkit/sprites/ui_polygon.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {

void add_sprite_classes() {
    engine::Classes::add<DynamicImageSource, UI2DSprite, UIAtlas, UIBasicSprite, UIExFrameASprite,
                         UILine, UIPolygon, UIPolygon2, UISprite, UISpriteData, UITexture>();
}

}  // namespace client
