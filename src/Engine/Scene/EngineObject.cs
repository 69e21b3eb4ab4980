using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>
/// Base of everything that can be destroyed. A destroyed object equals null: test a kept reference with <c>== null</c>,
/// never with <c>?.</c>, <c>??</c> or a pattern, which look at the reference only.
/// </summary>
public abstract class EngineObject
{
    private CancellationTokenSource? _lifetime;

    private protected EngineObject() { }

    public virtual string Name { get; set; } = "";

    /// <summary>False once the object is destroyed.</summary>
    public bool Alive { get; private set; } = true;

    /// <summary>Cancelled when the object is destroyed.</summary>
    public CancellationToken Lifetime
    {
        get
        {
            if (!Alive)
                return new CancellationToken(canceled: true);
            _lifetime ??= new CancellationTokenSource();
            return _lifetime.Token;
        }
    }

    /// <summary>Destruction has begun; asking for it again does nothing.</summary>
    private protected bool Destroying { get; set; }

    /// <summary>Destroys the object at the Destroy stage after this many seconds; until then it is fully alive.</summary>
    public void Destroy(float delay = 0)
    {
        if (!Destroying)
            AppHost.Current.Scene.DestroyQueue.Add(this, delay);
    }

    /// <summary>Destroys the object before this call returns.</summary>
    public void DestroyNow()
    {
        if (Destroying)
            return;
        Destroying = true;
        DestroyCore();
    }

    /// <summary>Runs once when the object is destroyed; on a component only if <see cref="Component.OnCreate"/> ran.</summary>
    protected virtual void OnDestroy() { }

    public static bool operator ==(EngineObject? left, EngineObject? right) =>
        ReferenceEquals(left, right) || (left is null && !right!.Alive) || (right is null && !left!.Alive);

    public static bool operator !=(EngineObject? left, EngineObject? right) => !(left == right);

    /// <summary>Compares references, so that a destroyed key can still be taken out of a dictionary.</summary>
    public sealed override bool Equals([NotNullWhen(true)] object? other) => ReferenceEquals(this, other);

    public sealed override int GetHashCode() => base.GetHashCode();

    /// <summary>A copy of an asset with the same name. Copies the authored members; classes with other data override it.</summary>
    internal virtual EngineObject CopyAsset()
    {
        var copy = (EngineObject)AuthoredType.Of(GetType()).CopyOf(this, new Dictionary<EngineObject, EngineObject>());
        copy.Name = Name;
        return copy;
    }

    private protected virtual void DestroyCore()
    {
        RunOnDestroy();
        MarkDestroyed();
    }

    private protected void RunOnDestroy()
    {
        try
        {
            OnDestroy();
        }
        catch (Exception error)
        {
            AppHost.Current.Log.Error(error, this);
        }
    }

    /// <summary>From here on the object equals null.</summary>
    private protected void MarkDestroyed()
    {
        Destroying = true;
        Alive = false;
        try
        {
            _lifetime?.Cancel();
        }
        catch (AggregateException errors)
        {
            foreach (var error in errors.InnerExceptions)
                AppHost.Current.Log.Error(error, this);
        }
    }
}
