namespace Tesmira.Avatars;

/// <summary>The colours of an item, and which of them the user may choose and owns. Indexes count from 0.</summary>
public sealed class PartsSetColor
{
    private readonly HashSet<int> _available = [];
    private readonly HashSet<int> _acquired = [];

    public PartsSetColor() { }

    public PartsSetColor(string codeName, IEnumerable<string> colors) => (CodeName, Colors) = (codeName, [.. colors]);

    [Authored("code_name")]
    public string CodeName { get; private set; } = "";

    /// <summary>As "#RRGGBB". The first has the id "0001".</summary>
    [Authored("colors")]
    public List<string> Colors { get; private set; } = [];

    /// <summary>One entry for each colour: the colour when it is available, else an empty text.</summary>
    public IReadOnlyList<string> AvailableColors => Only(_available);

    /// <summary>One entry for each colour: the colour when the user owns it, else an empty text.</summary>
    public IReadOnlyList<string> AcquiredColors => Only(_acquired);

    public bool IsAllAcquiredInAvailable => _available.All(_acquired.Contains);

    public bool IsAvailable(int index) => _available.Contains(index);

    public bool IsAcquired(int index) => _acquired.Contains(index);

    public void SetAvailable(IEnumerable<int> indexes) => Add(_available, indexes);

    public void SetAcquired(IEnumerable<int> indexes) => Add(_acquired, indexes);

    public void Clear()
    {
        _available.Clear();
        _acquired.Clear();
    }

    private void Add(HashSet<int> set, IEnumerable<int> indexes) => set.UnionWith(indexes.Where(index => index >= 0 && index < Colors.Count));

    private List<string> Only(HashSet<int> set) => [.. Colors.Select((color, index) => set.Contains(index) ? color : "")];
}

/// <summary>The colours of all items.</summary>
public sealed class ClosetItemParamMaster : DataAsset
{
    [Authored]
    public List<PartsSetColor> PartsSetColors { get; private set; } = [];
}
