namespace Tesmira.Core;

/// <summary>Which kinds of pop-up are open, by class name, so that none opens twice.</summary>
public sealed class UICounter
{
    private readonly HashSet<string> _shown = [];

    /// <summary>Registers the kind; false when one is already open.</summary>
    public bool ShouldShow(string uiName) => _shown.Add(uiName);

    public bool ContainsUIName(string uiName) => _shown.Contains(uiName);

    public void Clear(string uiName) => _shown.Remove(uiName);

    public void AllClear() => _shown.Clear();
}
