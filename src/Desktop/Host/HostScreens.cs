namespace Tesmira.Desktop;

/// <summary>Makes every handler and screen of the host.</summary>
internal sealed class HostScreens : Component
{
    private const string Templates = "Tesmira/Prefabs/Host/";

    protected override void OnStart()
    {
        var types = typeof(HostHandler).Assembly.GetTypes().Where(static type => type.IsSubclassOf(typeof(HostHandler)) && !type.IsAbstract);
        HostApp.Current.Handlers = [.. types.OrderBy(static type => type.Name, StringComparer.Ordinal).Select(Make)];
        foreach (var handler in HostApp.Current.Handlers)
            handler.Install();
    }

    private HostHandler Make(Type type)
    {
        if (!type.IsSubclassOf(typeof(HostScreen)))
            return (HostHandler)Owner.Add(type);
        var template = App.Assets.Load<ObjectTemplate>(Templates + type.Name);
        if (template == null)
            throw new InvalidOperationException($"The host's screen {type.Name} has no template at {Templates}{type.Name}.");
        var screen = template.Create(Owner);
        screen.Active = false;
        // A screen with its own canvas is sorted among the view's canvases; the others are in front of the whole view.
        if (screen.Get<Canvas>() != null)
            screen.SetParent(Owner.GetAbove<Canvas>()!.Owner.Parent, Keep.Local);
        return screen.Require<HostScreen>();
    }
}
