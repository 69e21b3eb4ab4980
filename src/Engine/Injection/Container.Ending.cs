namespace Engine;

// How a container ends, and the services and objects that end with it.
public sealed partial class Container
{
    private readonly List<object> _ticking = [];
    private readonly List<IDisposable> _disposable = [];
    private readonly List<SceneObject> _objects = [];
    private bool _disposed;

    /// <summary>Disposes the instances whose binding names <see cref="IDisposable"/>, newest first, once each.</summary>
    public void DisposeServices()
    {
        while (_disposable.Count > 0)
        {
            var newest = _disposable[^1];
            _disposable.RemoveAt(_disposable.Count - 1);
            if (_ticking.Remove(newest))
                Ticks.All.Remove((ITick)newest);
            try
            {
                newest.Dispose();
            }
            catch (Exception error)
            {
                App.Log.Error(error);
            }
        }
    }

    /// <summary>Disposes the services and ends the container and its children.</summary>
    public void Dispose()
    {
        if (_disposed)
            return;
        foreach (var child in Enumerable.Reverse(_children).ToArray())
            child.Dispose();
        // While they end, services may still ask for each other.
        DisposeServices();
        _disposed = true;
        foreach (var service in _ticking)
            Ticks.All.Remove((ITick)service);
        foreach (var sceneObject in _objects)
            sceneObject.DestroyNow();
        Parent?._children.Remove(this);
    }

    /// <summary>Registers a new single instance for ticking and disposal, if its binding names these contracts.</summary>
    internal void Remember(Binding binding, object instance)
    {
        if (instance is IDisposable disposable && binding.Contracts.Contains(typeof(IDisposable)))
            _disposable.Add(disposable);
        if (instance is not ITick tick || !binding.Contracts.Contains(typeof(ITick)))
            return;
        _ticking.Add(tick);
        Ticks.All.Add(tick);
    }
}
