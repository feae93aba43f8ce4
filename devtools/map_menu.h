// The developer's menu of the world map; `MapLayer::initDeveloperMenu` builds it.
#pragma once

class MapLayer;

void addDeveloperButton(MapLayer& map);  // "DEV" at the lower edge, which opens the menu
