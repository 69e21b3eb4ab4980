using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>
/// Base of everything that can be destroyed. A destroyed object equals null: test a kept reference with <c>== null</c>,
/// never with <c>?.</c>, <c>??</c> or a pattern, which look at the reference only.
/// </summary>
public abstract class EngineObject
{
    private protected EngineObject() { }

    public virtual string Name { get; set; } = "";

    /// <summary>False once the object is destroyed.</summary>
    public bool Alive => throw null!;

    /// <summary>Cancelled when the object is destroyed.</summary>
    public CancellationToken Lifetime => throw null!;

    /// <summary>Destroys the object at the Destroy stage after this many seconds; until then it is fully alive.</summary>
    public void Destroy(float delay = 0) => throw null!;

    /// <summary>Destroys the object before this call returns.</summary>
    public void DestroyNow() => throw null!;

    /// <summary>Runs once when the object is destroyed; on a component only if <see cref="Component.OnCreate"/> ran.</summary>
    protected virtual void OnDestroy() { }

    public static bool operator ==(EngineObject? left, EngineObject? right) => throw null!;

    public static bool operator !=(EngineObject? left, EngineObject? right) => !(left == right);

    /// <summary>Compares references, so that a destroyed key can still be taken out of a dictionary.</summary>
    public sealed override bool Equals([NotNullWhen(true)] object? other) => ReferenceEquals(this, other);

    public sealed override int GetHashCode() => base.GetHashCode();
}
