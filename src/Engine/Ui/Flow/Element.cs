namespace Engine;

/// <summary>
/// An element whose place and look come from styles. Elements below elements flow like the parts of a document; an
/// element below a plain rectangle fills it.
/// </summary>
public partial class Element : Graphic
{
    /// <summary>Sheets for this element and everything below; rules of later and nearer sheets win.</summary>
    [Authored]
    public IReadOnlyList<StyleSheet> Sheets
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Names that the rules of the sheets go by. Switching them is how an element changes its state.</summary>
    public IReadOnlyCollection<string> Classes => throw null!;

    [Authored("class")]
    internal string ClassList
    {
        get => throw null!;
        set => throw null!;
    }

    public void SetClass(string name, bool on) => throw null!;

    public bool HasClass(string name) => throw null!;

    /// <summary>Values written by code; they win over every sheet.</summary>
    public Style Style => throw null!;

    /// <summary>All values as they apply now, lengths in canvas units.</summary>
    public Style Resolved => throw null!;

    /// <summary>Place in the parent after layout, from its upper left corner with y growing downwards.</summary>
    public Rect Place => throw null!;

    /// <summary>The first element below of the type that has the name and the class, where given.</summary>
    public T? First<T>(string? name = null, string? styleClass = null)
        where T : Element => throw null!;

    /// <summary>All elements below that match.</summary>
    public Found<T> All<T>(string? name = null, string? styleClass = null)
        where T : Element => throw null!;
}
