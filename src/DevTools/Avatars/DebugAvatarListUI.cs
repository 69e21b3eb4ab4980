/*
 * Shows the catalogue as a grid and lets a developer narrow it down and open one item. SetUp
 * supplies the items and the equip callback, and must run before a filter is used. The buttons,
 * the search field and Search lead to OnChangedFilter, which recomputes DisplayedList, reloads the
 * cells and saves text and keyword as preferences. The CellList then asks back through ICellSource
 * for the row count and the rows. Select hides the grid and opens the detail panel, which gets
 * Show as its way back.
 */
using System.Text.RegularExpressions;

namespace Tesmira.DevTools;

/// <summary>Every item of the catalogue in a grid, narrowed by text, keyword and body. A cell opens the item's details.</summary>
public sealed partial class DebugAvatarListUI : DebugPanel, ICellSource
{
    public const int CountPerRow = 5;

    private const int KeywordMinThreshold = 5;
    private const string NoKeyword = "-";
    private const float RowHeight = 92;

    private static readonly TimeSpan TypingPause = TimeSpan.FromMilliseconds(500);

    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private readonly Dictionary<string, Button> _keywordButtons = [];
    private readonly Dictionary<Original, Button> _originalButtons = [];

    [Authored]
    private readonly SceneObject _listUI;

    [Authored]
    private readonly InputField _searchInputField;

    [Authored]
    private readonly SceneObject _filters;

    [Authored]
    private readonly SceneObject _keywords;

    [Authored]
    private readonly CellList _cells;

    [Authored]
    private readonly DebugAvatarListRow _cellRow;

    [Inject]
    private readonly Preference _preference;

    private IReadOnlyList<PartsSet>? _allList;
    private Original _original = Original.All;
    private string _keyword = NoKeyword;
    private Action<IPartsSetIdAndColor>? _equip;

    public IReadOnlyList<PartsSet> DisplayedList { get; private set; } = [];

    /// <summary>
    /// Rounds up so that a partly filled row counts: 11 items give (11 + 4) / 5 = 3 rows, and no
    /// items give 0.
    /// </summary>
    int ICellSource.Count => (DisplayedList.Count + CountPerRow - 1) / CountPerRow;

    /// <summary>
    /// Cuts a four-digit ending, so that Hat0001 and Hat0002 both count as the keyword Hat.
    /// </summary>
    [GeneratedRegex(@"\d{4}$")]
    private static partial Regex LastDigits { get; }

    private DebugAvatarListDetail Detail => List.Owner.Require<DebugAvatarListDetail>();

    /// <summary>The words that occur in more than five code names, the last found first.</summary>
    public static List<string> MakeKeywordList(IEnumerable<PartsSet> sets) =>
        [
            .. sets.Where(IsListed)
                .SelectMany(static set => set.CodeName.Split('_').Skip(1))
                .CountBy(static word => LastDigits.Replace(word, ""))
                .Where(static word => word.Value > KeywordMinThreshold)
                .Select(static word => word.Key)
                .Reverse(),
        ];

    /// <summary>The newest first.</summary>
    public static List<PartsSet> Filter(IEnumerable<PartsSet> sets, string text, string keyword, Original original) =>
        [
            .. from set in sets
            where IsListed(set) && (set.CodeName.Contains(text, StringComparison.OrdinalIgnoreCase) || $"{set.Id}".Contains(text))
            where keyword == NoKeyword || set.CodeName.Contains(keyword)
            where original == Original.All || DebugAvatarListDetail.CanEquip(original, set.OriginalType)
            orderby set.StartDate descending
            select set,
        ];

    /// <summary>Only the first call counts.</summary>
    public void SetUp(IReadOnlyList<PartsSet> partsSets, Action<IPartsSetIdAndColor> equip)
    {
        if (_allList is not null)
            return;
        _allList = partsSets;
        _equip = equip;
        _cells.Source = this;
        // These buttons must exist before the stored keyword is looked up among them below.
        foreach (var word in MakeKeywordList(partsSets).Prepend(NoKeyword))
            _keywordButtons[word] = _keywords.AddButton($"Keyword:{word}", word, () => OnChangedFilter(word, _original));
        _searchInputField.Text = _preference.GetString(PreferenceKey.DebugAvatarListSearchName);
        // OnChangedFilter saves the text it used. A text equal to the saved one has therefore been
        // applied already, by Search or a button, and the delayed event is dropped.
        _searchInputField
            .Changed.Debounce(TypingPause)
            .Where(text => text != _preference.GetString(PreferenceKey.DebugAvatarListSearchName))
            .Subscribe(_ => OnChangedFilter(_keyword, _original))
            .AddTo(this);
        var stored = _preference.GetString(PreferenceKey.DebugAvatarListSearchKeyword);
        // A stored keyword may have dropped out of the list; without this fallback the grid would
        // be narrowed by a word that no button shows as chosen. The call also fills the grid for
        // the first time.
        OnChangedFilter(_keywordButtons.ContainsKey(stored) ? stored : NoKeyword, _original);
    }

    public void Search(string text)
    {
        // The call below filters at once instead of waiting for the typing pause.
        _searchInputField.Text = text;
        OnChangedFilter(_keyword, _original);
    }

    public override void Show()
    {
        base.Show();
        _listUI.Active = true;
        List.Owner.Active = false;
        if (_allList is not null)
            _cells.Reload();
    }

    float ICellSource.SizeOf(int index) => RowHeight;

    Component ICellSource.CellFor(int index, CellList list)
    {
        var row = list.Take(_cellRow);
        // Row 2 skips 10 items and takes the next 5; the last row may get fewer.
        row.Show([.. DisplayedList.Skip(index * CountPerRow).Take(CountPerRow)], _unLoader, Select);
        return row;
    }

    protected override void Build()
    {
        Title.Text = Text("show_debug_avatar_list_ui");
        ((TextGraphic)_searchInputField.Placeholder!).Text = Text("search");
        _filters.AddButton("ClearSearch", "×", () => Search("")).SetWidth(36);
        foreach (var original in (Original[])[Original.All, Original.F001, Original.M001])
        {
            // The keyword is read at the click, not when the button is made, so the two filters
            // combine.
            var button = _filters.AddButton($"Original{original}", $"{original}", () => OnChangedFilter(_keyword, original));
            button.SetWidth(48);
            _originalButtons[original] = button;
        }
    }

    /// <summary>
    /// The rows and the detail panel are handed the same _unLoader, so one call here covers what
    /// both have loaded through it.
    /// </summary>
    protected override void OnDisable() => _unLoader.UnloadAll();

    private static bool IsListed(PartsSet set) => !set.IsCreator && !set.CodeName.Contains("BLANK");

    private void OnChangedFilter(string keyword, Original original)
    {
        _keyword = keyword;
        _original = original;
        foreach (var (word, button) in _keywordButtons)
            button.SetChosen(word == keyword);
        foreach (var (body, button) in _originalButtons)
            button.SetChosen(body == original);
        // DisplayedList has to be replaced before Reload, because Count and CellFor read it.
        DisplayedList = Filter(_allList!, _searchInputField.Text, keyword, original);
        _cells.Reload();
        _preference.SetString(PreferenceKey.DebugAvatarListSearchKeyword, keyword);
        _preference.SetString(PreferenceKey.DebugAvatarListSearchName, _searchInputField.Text);
        _preference.SyncSave();
    }

    private void Select(PartsSet set)
    {
        _listUI.Active = false;
        List.Owner.Active = true;
        Detail.ShowPartsSet(set, _unLoader, Show, _equip!);
    }
}
