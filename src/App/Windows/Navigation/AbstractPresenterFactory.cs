namespace Tesmira.Features;

/// <summary>Knows all windows and makes them from their templates. A feature's installer registers its own.</summary>
public sealed class AbstractPresenterFactory(Container container)
{
    private readonly Dictionary<WindowType, WindowDefinition> _windows = [];

    public IReadOnlyCollection<WindowDefinition> All => _windows.Values;

    /// <summary>A later registration of the same type replaces the earlier one.</summary>
    public void Register(WindowDefinition window) => _windows[window.Type] = window;

    /// <summary>Whether the window exists; a button that would open one that does not is hidden.</summary>
    public bool Has(WindowType type) => _windows.ContainsKey(type);

    public WindowDefinition? Find(WindowType type) => _windows.GetValueOrDefault(type);

    /// <summary>The window that a launch option opens; null if no window has registered it.</summary>
    public (WindowType Window, EntryPoint Entry)? FindEntryPoint(LaunchOption option)
    {
        foreach (var window in All)
            if (window.EntryPoints.FirstOrDefault(entry => entry.LaunchOption == option.Type) is { } entry)
                return (window.Type, entry);
        return null;
    }

    public AbstractPresenter Create(WindowType type, SceneObject? parent = null)
    {
        var window = Find(type) ?? throw new ArgumentException($"WindowType.{type} is not allowed.");
        var path = window.Template();
        var template = App.Assets.Load<ObjectTemplate>(path);
        if (template == null)
            throw new InvalidOperationException($"The window {type} has no template at {path}.");
        return container.Instantiate(template, parent).Require<AbstractPresenter>();
    }
}
