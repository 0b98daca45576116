// One slot of a baked animation: its triangles in every frame.
//
// Each attribute is a list of its successive values. A byte for every frame says which attributes go on to their next
// value there. Frames count from 1.
#pragma once

#include "platform/engine/render/vertex.h"
#include "platform/engine/texture/texture.h"

#include <array>
#include <string>
#include <vector>

struct BAKE_POS_INT {
    int16_t x = 0, y = 0;
    bool operator==(const BAKE_POS_INT&) const = default;
};

// The bits of a frame's change byte.
enum class BakeBit { Skipped, Texture, Blend, Color, Alpha, TexCoords, Indices, Positions };

// How often each bit was set up to a frame, itself included: the places of its values in their lists.
using BakeFrameInfo = std::array<int, 8>;

// What a slot shows instead of its own picture. The numbers place the picture in its texture.
struct KivSkinInfo {
    vestra::Vec2 firstCorner { 1, 1 }, secondCorner { 0, 0 }; // u and v
    vestra::Vec2 rectSize { 1, 1 }, textureSize { 1, 1 }; // pixels
    std::string frameName; // of a sprite frame; empty with the second name: the slot is hidden
    std::string secondName;
};

using BakePositions = std::vector<BAKE_POS_INT>;
using BakeTexCoords = std::vector<vestra::Tex2F>;
using BakeIndices = std::vector<uint16_t>;

// One player's state of one slot.
struct BKAE_FRAME_PLAY {
    int skipCounter = 0;
    int vertexBuffer = -1; // of the node's
    bool hasAttachedNode = false;
    bool valuesValid = false; // texture coordinates, indices and colour stand in the vertices already
    std::string slotName;
    vestra::Color4B color = vestra::Color4B::WHITE;
    std::vector<vestra::Vertex> vertices; // used by mixes; nodes have buffers of their own
    const BakeIndices* indices = nullptr;
    uint32_t vertCount = 0;

    vestra::Triangles triangles(vestra::Vertex* from) const; // without any when an index names no vertex
};

class KivSlotBakeModel {
public:
    KivSlotBakeModel(std::string slotName, int slotIndex) : name(std::move(slotName)), index(slotIndex) { }

    const std::string& getSlotName() const { return name; }
    void setSlotName(const std::string& value) { name = value; }
    int getSlotIndex() const { return index; } // in the skeleton's setup order
    void setSlotIndex(int value) { index = value; }
    const std::string& getSlotTexName() const { return textureName; }
    void setSlotTexName(const std::string& value) { textureName = value; }

    // --- Recording: one of the two for every frame -----------------------------------------------------------------
    void startBakeOneFrame();
    void bakeFrameInfo(const std::string& attachmentName, const std::string& textureName, vestra::Texture2D* texture,
        const vestra::BlendFunc& blend, const vestra::Triangles& triangles);
    void bakeFrameSkip();
    void finishBake();
    bool isBakeFinish() const { return finished; }
    bool slotShoudBeDrawSlot() const { return drawable; } // false when it never showed anything

    // --- Loading ----------------------------------------------------------------------------------------------------
    void addPosArray(BakePositions set) { positions.push_back(std::move(set)); }
    void addBlendFuncToArray(const vestra::BlendFunc& blend) { blends.push_back(blend); }
    void addColorToArray(const vestra::Color3B& color) { colors.push_back(color); }
    void addAlphaToArray(uint8_t alpha) { alphas.push_back(alpha); }
    void addUvArray(BakeTexCoords set) { texCoords.push_back(std::move(set)); }
    void addIndicesArray(BakeIndices list) { indices.push_back(std::move(list)); }
    void addFrameChangeToArr(uint8_t changes) { frameChanges.push_back(changes); }
    void addTextureToArray(vestra::Texture2D* texture) { textures.push_back(texture); }
    void initBakeFrameInfos(); // once, when all lists are complete
    bool isSound() const; // every frame finds its values

    const std::vector<BakePositions>& getPosArray() const { return positions; }
    const std::vector<vestra::BlendFunc>& getBlendFuncArray() const { return blends; }
    const std::vector<vestra::Color3B>& getColorArray() const { return colors; }
    const std::vector<uint8_t>& getAlphaArray() const { return alphas; }
    const std::vector<BakeTexCoords>& getUvArray() const { return texCoords; }
    const std::vector<BakeIndices>& getIndicesArray() const { return indices; }
    const std::vector<uint8_t>& getFrameChangeArr() const { return frameChanges; }
    const vestra::RefVector<vestra::Texture2D>& getTextureArray() const { return textures; }

    // Over all vertices of all frames, and 0.
    int getMaxXPos() const { return maxX; }
    int getMaxYPos() const { return maxY; }
    int getMinXPos() const { return minX; }
    int getMinYPos() const { return minY; }
    void setMaxXPos(int value) { maxX = value; }
    void setMaxYPos(int value) { maxY = value; }
    void setMinXPos(int value) { minX = value; }
    void setMinYPos(int value) { minY = value; }

    // --- Playing: frames outside the animation count as the nearest one ------------------------------------------------
    bool getFrameSkip(int frame) const;
    void setFrameSkip(int frame, BKAE_FRAME_PLAY& record) const;
    vestra::Texture2D* getTexture(int frame) const; // null for a loaded slot: files hold none
    vestra::BlendFunc getBlendFunc(int frame) const;
    bool isUVChange(int frame) const;
    int getVertCount() const; // the most in any frame

    void initBKAE_FRAME_PLAY(BKAE_FRAME_PLAY& record) const;

    // Into the caller's vertices, of which there are getVertCount(). With a fraction the points are on their way from the
    // frame before.
    void getTriangles(int frame, BKAE_FRAME_PLAY& record, const vestra::Vec2& offset, float fraction, vestra::Vertex* vertices,
        bool interpolate, const KivSkinInfo& skin) const;
    void getTriangles(int frame, BKAE_FRAME_PLAY& record) const; // into the record's own

private:
    template <typename T, typename Same> void record(std::vector<T>& values, T value, BakeBit bit, Same same);
    void _setTriangles(const vestra::Triangles& triangles);
    const BakeFrameInfo& infoOf(int frame) const;

    std::string name, textureName;
    int index = -1;
    std::vector<BakePositions> positions;
    std::vector<vestra::BlendFunc> blends;
    std::vector<vestra::Color3B> colors;
    std::vector<uint8_t> alphas;
    std::vector<BakeTexCoords> texCoords;
    std::vector<BakeIndices> indices;
    vestra::RefVector<vestra::Texture2D> textures;
    std::vector<uint8_t> frameChanges;
    int maxX = 0, maxY = 0, minX = 0, minY = 0;

    std::vector<BakeFrameInfo> frames;
    std::vector<uint16_t> highestIndices; // of each index list
    std::string attachment; // that the last recorded frame showed
    bool attachmentChanged = true;
    bool drawable = true;
    bool finished = false;
};

// The first set, placed in the skin's part of its texture. Stored coordinates may be shares of the texture, shares of the
// part, or pixels in it: what fits most of them counts.
std::vector<BakeTexCoords> calUV(const std::vector<BakeTexCoords>& sets, const KivSkinInfo& skin);
