namespace Tesmira.Core;

/// <summary>Which kinds of pop-up are open, so that none opens twice.</summary>
public sealed class UICounter
{
    private readonly HashSet<Type> _shown = [];

    /// <summary>Registers the kind; false when one is open already.</summary>
    public bool ShouldShow(Type kind) => _shown.Add(kind);

    public bool IsShown(Type kind) => _shown.Contains(kind);

    public void Clear(Type kind) => _shown.Remove(kind);
}
