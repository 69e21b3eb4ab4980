namespace Tesmira.Avatars;

/// <summary>The colours of an item, and which of them the user may choose and owns. Indexes count from 0.</summary>
public sealed class PartsSetColor
{
    private readonly HashSet<int> _available = [];
    private readonly HashSet<int> _acquired = [];

    public PartsSetColor() { }

    public PartsSetColor(string codeName, IEnumerable<string> colors)
    {
        CodeName = codeName;
        Colors = [.. colors];
    }

    [Authored("code_name")]
    public string CodeName { get; set; } = "";

    /// <summary>As "#RRGGBB". The first has the id "0001".</summary>
    [Authored("colors")]
    public List<string> Colors { get; private set; } = [];

    /// <summary>One entry for each colour: the colour when it is available, else an empty text.</summary>
    public IReadOnlyList<string> AvailableColors => Only(_available);

    /// <summary>One entry for each colour: the colour when the user owns it, else an empty text.</summary>
    public IReadOnlyList<string> AcquiredColors => Only(_acquired);

    public bool IsAllAcquiredInAvailable => _available.Where(Has).All(_acquired.Contains);

    public bool IsAvailable(int index) => Has(index) && _available.Contains(index);

    public bool IsAcquired(int index) => Has(index) && _acquired.Contains(index);

    public void SetAvailable(int index) => Mark(_available, index, true);

    public void SetAcquired(int index) => Mark(_acquired, index, true);

    public void SetAvailableAll(bool flag) => MarkAll(_available, flag);

    public void SetAcquiredAll(bool flag) => MarkAll(_acquired, flag);

    /// <summary>Takes a list like <see cref="AvailableColors"/>. Colours beyond it stay as they are.</summary>
    public void UpdateAvailable(IReadOnlyList<string> colors)
    {
        foreach (var (index, color) in colors.Index())
            Mark(_available, index, !string.IsNullOrEmpty(color));
    }

    private bool Has(int index) => index >= 0 && index < Colors.Count;

    private void Mark(HashSet<int> marks, int index, bool flag)
    {
        if (flag && Has(index))
            marks.Add(index);
        else
            marks.Remove(index);
    }

    private void MarkAll(HashSet<int> marks, bool flag)
    {
        marks.Clear();
        if (flag)
            marks.UnionWith(Enumerable.Range(0, Colors.Count));
    }

    private List<string> Only(HashSet<int> set) => [.. Colors.Select((color, index) => set.Contains(index) ? color : "")];
}

/// <summary>The colours of all items.</summary>
public sealed class ClosetItemParamMaster : DataAsset
{
    [Authored]
    public List<PartsSetColor> PartsSetColors { get; private set; } = [];
}
