// Fills a mesh of triangles with one picture, repeated like wallpaper from the mesh's upper left corner.
#pragma once

#include "platform/engine/draw/sprite.h"

class TiledPolygonSprite : public vestra::Sprite {
public:
    static TiledPolygonSprite* create();

    // Mesh and picture may come in either order.
    void setPbvertsFile(const std::string& name);
    void setSpriteFrame(const std::string& name) override;
    void setSpriteFrame(vestra::SpriteFrame* newFrame) override; // of the texture already shown: the picture stays

    void draw(vestra::Renderer* renderer, const vestra::Mat4& transform, uint32_t flags) override;

    const std::vector<vestra::Vertex>& getVertices() const { return vertices; }
    const std::vector<uint16_t>& getIndices() const { return indices; }

private:
    bool readMesh(const std::string& bytes);
    void updateTexCoords();

    std::string fileName;
    std::vector<vestra::Vertex> vertices;
    std::vector<uint16_t> indices;

    vestra::RefPtr<vestra::Texture2D> picture;
    vestra::Size period; // of the repetition: the untrimmed picture
    bool lyingInSheet = false;
    vestra::Vec2 texRectOffset, texRectSize;
    vestra::RefPtr<vestra::ProgramState> tiledState;
    vestra::TrianglesCommand command;
};
