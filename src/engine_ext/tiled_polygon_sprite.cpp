/*
 * Draws a triangle mesh from a protobuf file with one sprite frame tiled over it. Loading a mesh
 * and setting a picture both lead to updateTexCoords, which waits until the two are present. It
 * measures each point in repetitions of the picture, and the fragment shader folds that number
 * back into the frame's rectangle within the sheet. That rectangle reaches the shader as uniforms
 * on each draw.
 */
#include "src/engine_ext/tiled_polygon_sprite.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/render/program.h"
#include "platform/engine/scene/config.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/engine_ext/triangle_info.pb.h"

#include <GLES2/gl2.h>
#include <algorithm>

using namespace vestra;

namespace {

constexpr int mostPoints = 65536; // what 16-bit indices reach

// Texture wrapping repeats only a whole texture, so fract does it for a part of one. A coordinate
// of 2.25 becomes 0.25; with a size of 0.5 and an offset of 0.5 it reads at 0.625. Alpha is fixed
// at 1, so the picture's own transparency is not used.
const char* const tilingShader = R"(
varying vec2 v_texCoord;
uniform sampler2D u_tex_r;
uniform vec2 u_texRectOffset;
uniform vec2 u_texRectSize;
void main()
{
    gl_FragColor = vec4(texture2D(u_tex_r, fract(v_texCoord) * u_texRectSize + u_texRectOffset).rgb, 1.0);
}
)";

Program* tilingProgram()
{
    ProgramCache& programs = *ProgramCache::getInstance();
    Program* program = programs.getProgram("tiledPolygon");
    // Only a program that could be made is stored; after a failure the result is null and the next
    // call tries again.
    if (!program && (program = Program::create(Program::texturedVertex, tilingShader)))
        programs.addProgram(program, "tiledPolygon");
    return program;
}

}

TiledPolygonSprite* TiledPolygonSprite::create() { return createWith<TiledPolygonSprite>(&TiledPolygonSprite::init); }

// --- Mesh -------------------------------------------------------------------------------------------------------------

void TiledPolygonSprite::setPbvertsFile(const std::string& name)
{
    if (name == fileName)
        return;
    // Remembered before the file is read, so a name that failed is not tried again until another
    // one has been set.
    fileName = name;
    FileUtils& files = *FileUtils::getInstance();
    // A missing file empties the mesh, while one that is there but unusable leaves the old mesh in
    // place.
    if (files.fullPathForFilename(name).empty()) {
        vertices.clear();
        indices.clear();
        return;
    }
    if (!readMesh(files.getStringFromFile(name)))
        os::log(os::LogError, "polygon", "no usable triangles in " + name);
}

// False leaves the present mesh.
bool TiledPolygonSprite::readMesh(const std::string& bytes)
{
    PrototTriangle::TriangleInfo info;
    // Empty bytes can parse as a message without fields, so they are refused separately.
    if (bytes.empty() || !info.ParseFromString(bytes))
        return false;
    // The coordinates are a flat list x0, y0, x1, y1, so there are half as many points as numbers.
    const auto& coordinates = info.vertexcoords();
    const int points = coordinates.size() / 2;
    const bool allKnown = std::all_of(
        info.vertexindex().begin(), info.vertexindex().end(), [points](int index) { return index >= 0 && index < points; });
    // Each point needs two numbers and each triangle three indices, and an index beyond the points
    // would make the renderer read past the vertices. All this is checked before the old mesh is
    // touched.
    if (coordinates.size() % 2 != 0 || points > mostPoints || info.vertexindex_size() % 3 != 0 || !allKnown)
        return false;

    vertices.assign(points, {});
    for (int i = 0; i < points; ++i) {
        vertices[i].x = coordinates[i * 2];
        vertices[i].y = coordinates[i * 2 + 1];
        vertices[i].color = Color4B::WHITE;
    }
    // Every index is below 65536 after the checks above, so narrowing to 16 bits loses nothing.
    indices.assign(info.vertexindex().begin(), info.vertexindex().end());
    updateTexCoords();
    return true;
}

void TiledPolygonSprite::updateTexCoords()
{
    if (vertices.empty() || !picture)
        return;
    // The y axis points up, so the upper left corner is the smallest x and the largest y.
    float left = vertices[0].x, top = vertices[0].y;
    for (const Vertex& vertex : vertices) {
        left = std::min(left, vertex.x);
        top = std::max(top, vertex.y);
    }
    for (Vertex& vertex : vertices) {
        // With the corner at (10, 50) and a period of 20 by 10, the point (40, 35) gets u = 30 /
        // 20 = 1.5 and v = 15 / 10 = 1.5.
        const float u = (vertex.x - left) / period.width, v = (top - vertex.y) / period.height;
        // A frame that lies on its side in the sheet was turned clockwise.
        vertex.texCoord = lyingInSheet ? Tex2F { -v, u } : Tex2F { u, v };
    }
}

// --- Picture ----------------------------------------------------------------------------------------------------------

void TiledPolygonSprite::setSpriteFrame(const std::string& name)
{
    SpriteFrameCache& frames = *SpriteFrameCache::getInstance();
    setSpriteFrame(
        VestraConfig::getAutoAddSingleImage2Cache() ? frames.getFrameOrSingleImage(name) : frames.getSpriteFrameByName(name));
}

void TiledPolygonSprite::setSpriteFrame(SpriteFrame* newFrame)
{
    holdFrame(newFrame);
    Texture2D* newPicture = newFrame ? newFrame->getTexture() : nullptr;
    if (!newPicture || newPicture == picture)
        return;
    picture = newPicture;
    period = newFrame->getOriginalSize();
    lyingInSheet = newFrame->isRotated();
    const Rect& rect = newFrame->getRectInPixels();
    // The frame's size is given upright, so a lying frame of 30 by 20 covers 20 by 30 in the
    // sheet.
    const Size covered = lyingInSheet ? Size { rect.size.height, rect.size.width } : rect.size, whole = picture->getContentSize();
    // The shader wants fractions of the texture: an origin at 256 in a width of 1024 becomes 0.25.
    texRectOffset = { rect.origin.x / whole.width, rect.origin.y / whole.height };
    texRectSize = { covered.width / whole.width, covered.height / whole.height };
    picture->setTexParameters({ GL_LINEAR, GL_LINEAR, GL_REPEAT, GL_REPEAT });
    updateTexCoords();
}

// --- Drawing ----------------------------------------------------------------------------------------------------------

void TiledPolygonSprite::draw(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    if (!picture || indices.empty())
        return;
    applyMaterial();
    if (!tiledState)
        tiledState = ProgramState::create(tilingProgram());
    // A program state set on the sprite goes before the tiling one, and then receives the same
    // uniforms.
    ProgramState* state = getProgramState() ? getProgramState() : tiledState.get();
    if (!state)
        return;
    state->setUniformMat4("u_modelview", {}); // the renderer puts the points into world space
    state->setUniformVec2("u_texRectOffset", texRectOffset);
    state->setUniformVec2("u_texRectSize", texRectSize);
    command.init(getGlobalZOrder(), picture, state, getBlendFunc(),
        { vertices.data(), indices.data(), static_cast<uint32_t>(vertices.size()), static_cast<uint32_t>(indices.size()) },
        transform, flags);
    // The renderer gets the address of a member, not of a local, so the command still exists after
    // draw returns.
    renderer->addCommand(&command);
}
