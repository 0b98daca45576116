// Shows one subtree through another: the mask's alpha or brightness becomes the background's alpha.
#pragma once

#include "platform/engine/draw/render_texture.h"

enum class AlgorithmType { Alpha = 0, InvertAlpha = 1, Luma = 2, InvertLuma = 3 };

// Holds one of the two subtrees. It is never drawn on the screen, only into its texture.
class MatteRenderNode : public vestra::Node {
public:
    static MatteRenderNode* create() { return vestra::createWith<MatteRenderNode>(&MatteRenderNode::init); }

    using Node::visit;
    void visit(vestra::Renderer*, const vestra::Mat4&, uint32_t) override { }
    vestra::Texture2D* renderTexture(); // while the scene is visited; null without a size

private:
    vestra::RefPtr<vestra::RenderTexture> target;
    vestra::Size targetSize;
};

class MatteNode : public vestra::Node, public vestra::BlendProtocol {
public:
    static MatteNode* create(); // with two empty render nodes
    static MatteNode* createFromQuendo(); // the scene file adds them
    bool init() override;

    // Takes two render nodes: the background, then the mask. Others are refused.
    void addChild(vestra::Node* child) override;
    void addChild(vestra::Node* child, int localZ) override;
    void updateSubNode(MatteRenderNode* renderNode, const std::string& name); // "Background" or "Mask"
    void addBackgroundNode(vestra::Node* node);
    void addMaskNode(vestra::Node* node);

    void setAlgorithmType(AlgorithmType type) { algorithmType = type; }
    AlgorithmType getAlgorithmType() const { return algorithmType; }
    void setBlendFunc(const vestra::BlendFunc& newBlend) override { blend = newBlend; }
    const vestra::BlendFunc& getBlendFunc() const override { return blend; }
    void setContentSize(const vestra::Size& size) override;

    void draw(vestra::Renderer* renderer, const vestra::Mat4& transform, uint32_t flags) override;

private:
    vestra::Weak<MatteRenderNode> backgroundNode, maskNode;
    bool ready = false;
    AlgorithmType algorithmType = AlgorithmType::Alpha;
    vestra::BlendFunc blend = vestra::BlendFunc::ALPHA_NON_PREMULTIPLIED;
    vestra::Quad quad;
    vestra::QuadCommand command;
};
