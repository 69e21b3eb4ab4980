namespace Engine;

/// <summary>
/// An element whose place and look come from styles. Elements below elements flow like the parts of a document; an
/// element below a plain rectangle fills it.
/// </summary>
public partial class Element : Graphic
{
    private readonly List<string> _classes = [];

    public Element() => Style = new Style { OnChange = Restyle };

    /// <summary>Sheets for this element and everything below; rules of later and nearer sheets win.</summary>
    [Authored]
    public IReadOnlyList<StyleSheet> Sheets
    {
        get;
        set
        {
            field = value;
            Restyle(below: true);
        }
    } = [];

    /// <summary>Class names that the rules of the sheets select by. Code adds and removes them to show an element's state.</summary>
    [Authored("class")]
    internal string ClassList
    {
        get => string.Join(' ', _classes);
        set
        {
            _classes.Clear();
            _classes.AddRange(value.Split(' ', StringSplitOptions.RemoveEmptyEntries));
            Restyle(below: true);
        }
    }

    /// <summary>Values written by code; they override every sheet.</summary>
    public Style Style { get; }

    public void SetClass(string name, bool on)
    {
        if (on == HasClass(name))
            return;
        if (on)
            _classes.Add(name);
        else
            _classes.Remove(name);
        Restyle(below: true);
    }

    public bool HasClass(string name) => _classes.Contains(name);

    /// <summary>The first element below of the type that has the name and the class, where given.</summary>
    public T? First<T>(string? name = null, string? styleClass = null)
        where T : Element
    {
        foreach (var element in All<T>(name, styleClass))
            return element;
        return null;
    }

    /// <summary>All elements below that match.</summary>
    public Found<T> All<T>(string? name = null, string? styleClass = null)
        where T : Element => new(Owner, name, styleClass);
}
