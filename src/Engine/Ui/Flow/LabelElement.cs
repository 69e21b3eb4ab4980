namespace Engine;

/// <summary>An element that shows text.</summary>
public partial class LabelElement : Element
{
    [Authored]
    public string Text
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Reads the tags of <see cref="RichText"/>; otherwise every character shows as it stands.</summary>
    [Authored]
    public bool Tags
    {
        get => throw null!;
        set => throw null!;
    }
}
