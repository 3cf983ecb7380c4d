/*
 * Draws the dimmer over a small white offscreen picture, then checks the darkened pixels and that
 * the caller's GL state came through unchanged.
 */
#include "engine/graphics/gles/dimmer.h"

#include <GLES3/gl3.h>
#include <gtest/gtest.h>

#include "engine/graphics/gles/context.h"

namespace engine::gles {
namespace {

TEST(Dimmer, DarkensAllOfThePictureAndChangesNoState) {
    const auto context = open_offscreen();
    GLuint frame = 0, colors = 0;
    glGenFramebuffers(1, &frame);
    glGenRenderbuffers(1, &colors);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glBindRenderbuffer(GL_RENDERBUFFER, colors);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, 4, 4);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, colors);
    glClearColor(1, 1, 1, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glEnable(GL_SCISSOR_TEST);
    // Only one pixel of the sixteen stays open to drawing, so a dimmer that left the scissor test
    // on would darken just that corner.
    glScissor(0, 0, 1, 1);

    Dimmer().dim(4, 4, 0.2f);
    GLubyte pixels[16][4];
    glReadPixels(0, 0, 4, 4, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    // White is 255 and 255 * 0.2 = 51, with one step allowed for rounding.
    for (const auto& pixel : pixels) EXPECT_NEAR(pixel[1], 51, 1);
    EXPECT_TRUE(glIsEnabled(GL_SCISSOR_TEST) && !glIsEnabled(GL_BLEND));
    EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
}

}  // namespace
}  // namespace engine::gles
