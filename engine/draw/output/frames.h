#pragma once
#include <GLES3/gl3.h>

// Steps with the frames that pictures are drawn into.
namespace engine {

// For making or taking pictures in the midst of a drawing, which goes on into the target that it had.
struct KeptTarget {
    GLint frame = 0, place[4];
    const bool part = glIsEnabled(GL_SCISSOR_TEST);
    KeptTarget() {
        glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &frame);
        glGetIntegerv(GL_VIEWPORT, place);
        glDisable(GL_SCISSOR_TEST);
    }
    ~KeptTarget() {
        glBindFramebuffer(GL_FRAMEBUFFER, GLuint(frame));
        glViewport(place[0], place[1], place[2], place[3]);
        if (part) glEnable(GL_SCISSOR_TEST);
    }
};

inline void CopyPixels(unsigned from, unsigned to, int width, int height, GLbitfield what = GL_COLOR_BUFFER_BIT) {
    const KeptTarget kept;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, what, GL_NEAREST);
}

// What nobody will look at needn't be written to memory, where it would be most of what a phone's frame costs.
inline void Forget(unsigned frame, GLenum part) {
    const KeptTarget kept;
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &part);
}

}
