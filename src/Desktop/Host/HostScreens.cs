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
        // One with a canvas of its own lies among those of the view, the others in front of all that the view shows.
        if (screen.Get<Canvas>() != null)
            screen.SetParent(Owner.GetAbove<Canvas>()!.Owner.Parent, Keep.Local);
        return screen.Require<HostScreen>();
    }
}
