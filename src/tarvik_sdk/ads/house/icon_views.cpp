/*
 * Builds the row of icons through which the player can switch to another game's ad.
 * TarvikTableViewLayer::load() reads the layout and fills the items, one cell for each game that
 * is not on screen. Only then is the table made, because it asks this layer back for the number,
 * size and content of its cells. A touch goes from the table to KivAdLayerController, with the
 * index that the game has in the ad list.
 */
#include "src/tarvik_sdk/ads/house/icon_views.h"

#include "platform/engine/draw/clipping.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/tarvik_sdk/ads/house/ad_layer_controller.h"
#include "src/tarvik_sdk/tools/file_names.h"

TarvikIconLayer* TarvikIconLayer::load(const std::string& iconFile)
{
    return read<TarvikIconLayer>(tarvik::withoutSuffix(tarvik::lastPartOf(iconFile)), iconFile);
}

void TarvikIconLayer::toParentLayer(Node& parent)
{
    const vestra::Size size = parent.getContentSize();
    auto* clip = vestra::ClippingNode::create(vestra::LayerColor::create({ 255, 255, 255, 255 }, size.width, size.height));
    clip->setContentSize(size);
    // The clip stands between the parent and the icon, so it has to hand opacity down just as the
    // parent does.
    clip->setCascadeOpacityEnabled(parent.isCascadeOpacityEnabled());
    parent.addChild(clip);

    // An icon 240 wide in a parent 120 wide is scaled by 0.5. The height follows by the same
    // factor. A width of zero would divide by zero.
    if (getContentSize().width > 0)
        setScale(size.width / getContentSize().width);
    setIgnoreAnchorPointForPosition(false);
    setAnchorPoint({ 0.5F, 0.5F });
    setPosition(size.width / 2, size.height / 2);
    clip->addChild(this);
}

void TarvikIconLayer::onEnter()
{
    BuilderView::onEnter();
    animations->runAnimationsForSequenceNamed("open");
}

TarvikTableViewCell* TarvikTableViewCell::load(const IconPloxPathData& icon)
{
    auto* cell = read<TarvikTableViewCell>("TarvikTableViewCell");
    if (!cell || !cell->iconHost)
        return cell;
    // The frames must be in the cache before the icon's layout is read, as the layout may refer to
    // them.
    vestra::SpriteFrameCache::getInstance()->addSpriteFramesWithFile(icon.sheet);
    if (TarvikIconLayer* view = TarvikIconLayer::load(icon.sceneFile))
        view->toParentLayer(*cell->iconHost.get());
    return cell;
}

bool TarvikTableViewCell::onAssignMember(const std::string& name, Node* node)
{
    if (name == "nodeIconAd")
        iconHost = node;
    return name == "nodeIconAd";
}

TarvikTableViewLayer* TarvikTableViewLayer::load()
{
    auto* list = read<TarvikTableViewLayer>("TarvikTableViewLayer");
    if (list)
        list->setContent();
    return list;
}

bool TarvikTableViewLayer::onAssignMember(const std::string& name, Node* node)
{
    if (name == "nodeSlide")
        slide = node;
    return name == "nodeSlide";
}

void TarvikTableViewLayer::setContent()
{
    const KivAdLayerController& controller = *KivAdLayerController::getInstance();
    TarvikAd& games = *controller.getTarvikAd();
    // The game on screen is known by its icon, since it stands at two indices.
    const std::string onScreen = games.getIconPloxPath(controller.getCurAdIndex()).sceneFile;
    for (const IconPloxPathData& icon : games.getIconPloxPathArray()) {
        // The ad index is kept with the cell because the two orders differ. With entries a, a, b,
        // b, c, c and a on screen, the items are b with index 2 and c with index 4.
        if (TarvikTableViewCell* cell = icon.sceneFile == onScreen ? nullptr : TarvikTableViewCell::load(icon))
            items.push_back({ cell, icon.adIndex });
    }
    // addTable() needs both: it adds the table to the slide node and takes the cell size from the
    // first item.
    setVisible(slide && !items.empty());
    if (isVisible())
        addTable();
}

void TarvikTableViewLayer::addTable()
{
    constexpr float secondsToSlideIn = 0.3F;
    vestra::TableView* table = vestra::TableView::create(this, slide->getContentSize());
    table->setDirection(vestra::ScrollArea::Horizontal);
    table->setDelegate(this);
    slide->addChild(table);
    table->reloadData();
    // Starts with the content shifted left by the width of all cells, then lets it slide to its
    // resting place. Three cells 100.5 wide start at -300, as the width is cut to a whole number
    // first.
    table->setContentOffset({ -std::trunc(tableCellSizeForIndex(table, 0).width) * static_cast<float>(items.size()), 0 });
    table->setContentOffsetInDuration({}, secondsToSlideIn);
}

vestra::TableViewCell* TarvikTableViewLayer::tableCellAtIndex(vestra::TableView* table, int64_t index)
{
    table->dequeueCell(); // Each index keeps its own cell, so the queue is only kept short.
    // The items hold references to the cells, so a cell that scrolls out of sight stays alive.
    return items[index].cell;
}

void TarvikTableViewLayer::tableCellTouched(vestra::TableView*, vestra::TableViewCell* cell)
{
    if (const int64_t index = cell->getIdx(); index >= 0 && index < std::ssize(items))
        KivAdLayerController::getInstance()->changeInterstitialAdIndexLayer(items[index].adIndex);
}
