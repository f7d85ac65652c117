#pragma once

#include "texts/text.h"

/// The settings' page on the live pictures of the main window.
namespace vardex::LiveViewTexts {
inline constexpr Text caption{u"Live view", u"Просмотр"};
inline constexpr Text heading{u"How the live pictures are shown", u"Как показывать изображения"};
inline constexpr Name helpTopic{u"live-view"};

inline constexpr Text layout{u"Pictures on a page:", u"Изображений на странице:"};
inline constexpr Text automatic{u"As many as there are", u"Сколько есть"};
/// Columns and rows.
inline constexpr Text columnsAndRows{u"%1 × %2", u"%1 × %2"};
inline constexpr Text rate{u"New pictures:", u"Новые кадры:"};
inline constexpr Text perSecond{u"%1 a second", u"%1 в секунду"};
inline constexpr Text noZoneFill{u"Show zones with motion without red filling",
                                 u"Не заливать красным зоны, где есть движение"};

inline constexpr Text sources{u"Sources in the order of their places:",
                              u"Источники в порядке их мест:"};
inline constexpr TextList columns{{u"Name", u"Type", u"Taken from"}, {u"Имя", u"Тип", u"Откуда"}};
}  // namespace vardex::LiveViewTexts
