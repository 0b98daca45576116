/*
 * Puts the planes of a decoded frame into textures and lets a fragment shader turn them into
 * colours on a sprite. show compares the frame's layout with the last one. If it is the same, the
 * bytes go into the existing textures; otherwise build makes the textures, the program state and
 * the sprite's rectangle anew.
 */
#include "src/engine_ext/video/video_picture.h"

#include "platform/engine/render/program.h"

namespace vestra {

namespace {

// Reads brightness and the two colour differences; the transform holds the factors of red, green and blue, and what is
// taken off beforehand.
constexpr const char* i420Shader = R"(
varying vec2 v_texCoord;
uniform sampler2D u_texture_y;
uniform sampler2D u_texture_u;
uniform sampler2D u_texture_v;
uniform mat4 u_colorTransform;
void main()
{
    vec3 yuv = vec3(texture2D(u_texture_y, v_texCoord).a, texture2D(u_texture_u, v_texCoord).a, texture2D(u_texture_v, v_texCoord).a)
        - u_colorTransform[3].xyz;
    gl_FragColor = vec4(dot(u_colorTransform[0].xyz, yuv), dot(u_colorTransform[1].xyz, yuv), dot(u_colorTransform[2].xyz, yuv), 1.0);
}
)";

constexpr const char* nv12Shader = R"(
varying vec2 v_texCoord;
uniform sampler2D u_texture_y;
uniform sampler2D u_texture_uv;
uniform mat4 u_colorTransform;
void main()
{
    vec3 yuv = vec3(texture2D(u_texture_y, v_texCoord).a, texture2D(u_texture_uv, v_texCoord).ra) - u_colorTransform[3].xyz;
    gl_FragColor = vec4(dot(u_colorTransform[0].xyz, yuv), dot(u_colorTransform[1].xyz, yuv), dot(u_colorTransform[2].xyz, yuv), 1.0);
}
)";

// BT.709
const Mat4 videoRangeColors { { 1.1643835f, 0, 1.7926522f, 0, 1.1643835f, -0.21323702f, -0.53300405f, 0, 1.1643835f, 2.1124194f,
    0, 0, 0.0627451f, 0.5019608f, 0.5019608f, 0 } };
// Each group of four is one column in the shader: the factors of red, green and blue, then the
// offsets. A chroma byte of 128 arrives as 128 / 255 = 0.50196, which the offset takes to 0, so it
// adds no colour.
const Mat4 fullRangeColors { { 1, 0, 1.5747219f, 0, 1, -0.18731409f, -0.46820748f, 0, 1, 1.8556154f, 0, 0, 0.0627451f, 0.5019608f,
    0.5019608f, 0 } };

// A program that cannot be made is not cached: the result is null, and the next build tries again.
Program* programNamed(const std::string& name, const char* fragmentShader)
{
    ProgramCache* cache = ProgramCache::getInstance();
    if (!cache->getProgram(name)) {
        if (Program* made = Program::create(Program::texturedVertex, fragmentShader))
            cache->addProgram(made, name);
    }
    return cache->getProgram(name);
}

}

VideoPicture::VideoPicture() : sprite(Sprite::create())
{
    sprite->setOpacityModifyRGB(true);
    // The shaders write an alpha of 1, so there is nothing to blend with.
    sprite->setBlendFunc(BlendFunc::DISABLE);
}

bool VideoPicture::show(const MEVideoFrame& frame)
{
    // The range counts as layout because the colour factors are chosen in build alone.
    const Layout next { frame.format, frame.width, frame.height, frame.videoWidth, frame.videoHeight, frame.rotation,
        frame.videoRange };
    if (next != layout) {
        // Stored even if build then fails, so that a layout that cannot be shown is not built
        // again for each frame. The textures left null make show skip the updates.
        layout = next;
        build(frame);
        return true;
    }
    // Chroma has half the size both ways: 1280 x 720 gives planes of 640 x 360, so V begins 230400
    // bytes after U.
    const int width = frame.width / 2, height = frame.height / 2;
    if (luma && chroma) {
        luma->updateWithData(frame.data, 0, 0, frame.width, frame.height);
        chroma->updateWithData(frame.cbcrData, 0, 0, width, height);
    }
    if (secondChroma)
        secondChroma->updateWithData(frame.cbcrData + width * height, 0, 0, width, height);
    return false;
}

void VideoPicture::build(const MEVideoFrame& frame)
{
    luma = chroma = secondChroma = nullptr;
    const bool interleaved = frame.format == MEVideoFrame::NV12;
    Program* program = interleaved           ? programNamed("VIDEO_NV12", nv12Shader)
        : frame.format == MEVideoFrame::I420 ? programNamed("VIDEO_I420", i420Shader)
                                             : nullptr;
    if (!program) {
        // The empty rectangle keeps the last picture from staying on screen.
        sprite->setTextureRect({});
        return;
    }
    ProgramState* state = ProgramState::create(program);
    state->setUniformMat4("u_colorTransform", frame.videoRange ? videoRangeColors : fullRangeColors);

    const int width = frame.width / 2, height = frame.height / 2;
    luma = addPlane(state, "u_texture_y", frame.data, PixelFormat::A8, frame.width, frame.height);
    if (interleaved) {
        chroma = addPlane(state, "u_texture_uv", frame.cbcrData, PixelFormat::AI88, width, height);
    } else {
        chroma = addPlane(state, "u_texture_u", frame.cbcrData, PixelFormat::A8, width, height);
        secondChroma = addPlane(state, "u_texture_v", frame.cbcrData + width * height, PixelFormat::A8, width, height);
    }
    sprite->setProgramState(state);
    sprite->setTexture(luma);
    // Measured in luma pixels. An NV12 frame may be larger than its picture: of 1088 rows with a
    // videoHeight of 1080, the last 8 are cut off.
    sprite->setTextureRect(interleaved ? Rect(0, 0, frame.videoWidth, frame.videoHeight) : Rect(0, 0, frame.width, frame.height));
}

RefPtr<Texture2D> VideoPicture::addPlane(
    ProgramState* state, const char* name, const uint8_t* data, PixelFormat format, int width, int height)
{
    auto texture = makeRef<Texture2D>();
    // AI88 takes two bytes per pixel, one for each colour difference: 640 x 360 needs 460800
    // bytes.
    const size_t length = static_cast<size_t>(width) * height * (format == PixelFormat::AI88 ? 2 : 1);
    if (!texture->load(data, length, format, width, height))
        return nullptr;
    texture->setNearest();
    state->setUniformTexture(name, texture);
    return texture;
}

}
