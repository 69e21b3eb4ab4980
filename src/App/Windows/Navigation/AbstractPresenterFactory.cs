namespace Tesmira.Features;

/// <summary>Makes windows from their templates. A feature's installer registers its own.</summary>
public sealed class AbstractPresenterFactory(Container container)
{
    private readonly Dictionary<WindowType, Func<string>> _templates = [];

    public void Register(WindowType type, string template) => Register(type, () => template);

    /// <summary>For a window that looks different at different times. The last registration holds.</summary>
    public void Register(WindowType type, Func<string> chooseTemplate) => _templates[type] = chooseTemplate;

    /// <summary>Whether the window exists; a button that would open one that does not is hidden.</summary>
    public bool Has(WindowType type) => _templates.ContainsKey(type);

    public AbstractPresenter Create(WindowType type, SceneObject? parent = null)
    {
        if (!_templates.TryGetValue(type, out var chooseTemplate))
            throw new ArgumentException($"WindowType.{type} is not allowed.");
        var path = chooseTemplate();
        var template = App.Assets.Load<ObjectTemplate>(path);
        if (template == null)
            throw new InvalidOperationException($"The window {type} has no template at {path}.");
        return container.Instantiate(template, parent).Require<AbstractPresenter>();
    }
}
