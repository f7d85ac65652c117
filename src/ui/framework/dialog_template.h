#pragma once

#include <optional>
#include <span>

#include "texts/text.h"

/// A dialog's controls as one table:
///
///     enum Id { OkButton = 1063, NameEdit = 1049, NameLabel = 1065 };
///     constexpr ControlTemplate controls[] = {
///         {NameLabel, ControlKind::Label, {7, 60, 50, 9}, Texts::name},
///         {NameEdit, ControlKind::Edit, {60, 58, 150, 12}, {}, Style::None, Anchors::wide},
///         {OkButton, ControlKind::Button, {106, 80, 50, 14}, CommonTexts::ok, Style::Default},
///     };
///     constexpr DialogTemplate layout{.id = 108, .width = 220, .height = 100,
///                                     .controls = controls, .title = Texts::title};
///
/// Places are in dialog units, a quarter of a character's mean width and an eighth of its height,
/// so a dialog grows with its font. The order of the table is the order of the Tab key.
namespace vardex {
inline namespace framework {

enum class ControlKind {
    Label,
    Button,
    CheckBox,
    RadioButton,
    GroupBox,
    Edit,
    ComboBox,  ///< its height is that of the open list; closed it is 13 units high
    ListBox,
    ListView,
    Trackbar,
    ProgressBar,
    DatePicker,
    TimePicker,
    Tabs,
    Custom,  ///< drawn by a CustomWindow
};

/// What a control has besides the usual; more than one with "|".
enum class Style : unsigned {
    None = 0,
    Hidden = 1 << 0,
    Disabled = 1 << 1,
    Centre = 1 << 2,      ///< text of a label or an edit control
    Right = 1 << 3,       ///< the same
    Heading = 1 << 4,     ///< label: bold, twice as high, smaller when it would not fit
    Default = 1 << 5,     ///< button: the Enter key presses it
    Group = 1 << 6,       ///< radio button: the first of a new group
    Password = 1 << 7,    ///< edit
    Number = 1 << 8,      ///< edit: digits only
    MultiLine = 1 << 9,   ///< edit
    ReadOnly = 1 << 10,   ///< edit
    Editable = 1 << 11,   ///< combo box
    Sorted = 1 << 12,     ///< combo box, list box
    SingleRow = 1 << 13,  ///< list view: one row can be selected, not many
};
constexpr Style operator|(Style a, Style b) {
    return static_cast<Style>(static_cast<unsigned>(a) | static_cast<unsigned>(b));
}
constexpr bool has(Style styles, Style one) {
    return (static_cast<unsigned>(styles) & static_cast<unsigned>(one)) != 0;
}

struct Place {
    int x, y, width, height;
};

/// How the edges of a control follow the size of its dialog: each moves by so many percent of what
/// the dialog has grown. -1 for right or bottom means "as left", "as top".
struct Anchors {
    int left = 0, top = 0, right = -1, bottom = -1;

    static const Anchors wide;          ///< grows with the width
    static const Anchors tall;          ///< grows with the height
    static const Anchors both;          ///< grows both ways
    static const Anchors atRight;       ///< stays at the right edge
    static const Anchors atBottom;      ///< stays at the lower edge
    static const Anchors atCorner;      ///< stays at the lower right corner
    static const Anchors wideAtBottom;  ///< stays at the lower edge and grows with the width
};
inline constexpr Anchors Anchors::wide{0, 0, 100, 0};
inline constexpr Anchors Anchors::tall{0, 0, 0, 100};
inline constexpr Anchors Anchors::both{0, 0, 100, 100};
inline constexpr Anchors Anchors::atRight{100, 0};
inline constexpr Anchors Anchors::atBottom{0, 100};
inline constexpr Anchors Anchors::atCorner{100, 100};
inline constexpr Anchors Anchors::wideAtBottom{0, 100, 100, 100};

struct ControlTemplate {
    int id;  ///< its own: labels need one too, or nobody finds them
    ControlKind kind;
    Place place;
    std::optional<Text> text = {};
    Style style = Style::None;
    Anchors anchors = {};
};

enum class DialogFrame {
    Fixed,
    Resizable,  ///< but never smaller than the template
    None,       ///< draws its own frame
};

struct DialogTemplate {
    int id;
    int width, height;
    std::span<const ControlTemplate> controls;
    /// Stands behind the program's name.
    std::optional<Text> title = {};
    DialogFrame frame = DialogFrame::Fixed;
    /// The page that F1 and the Help button open.
    Name helpTopic = u"";
};

}  // namespace framework
}  // namespace vardex
