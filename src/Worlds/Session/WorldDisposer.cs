namespace Tesmira.Worlds;

/// <summary>Disposes the services of a world's container, after those of the containers below it. An error in one doesn't stop the others.</summary>
public sealed class WorldDisposer
{
    private readonly List<WorldDisposer> _children = [];
    private readonly Container _container;

    public WorldDisposer(Container container)
    {
        _container = container;
        if (container.Parent is { } above && above.TryResolve<WorldDisposer>(out var parent))
            parent._children.Add(this);
    }

    public void Dispose()
    {
        _children.ForEach(static child => child.Dispose());
        _children.Clear();
        try
        {
            _container.DisposeServices();
        }
        catch (Exception error)
        {
            App.Log.Warning($"A service of the world has not ended cleanly: {error}");
        }
    }
}
