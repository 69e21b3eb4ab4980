namespace Tesmira.Core;

/// <summary>Ends and renews the source of a variable in an order that is safe when its callbacks look at the variable again.</summary>
public static class CancellationTokenSourceHelper
{
    /// <summary>Empties the variable first, then cancels and disposes what it held.</summary>
    public static void SafeRelease(ref CancellationTokenSource? source)
    {
        var old = source;
        source = null;
        old?.Cancel();
        old?.Dispose();
    }

    public static CancellationToken Recreate(ref CancellationTokenSource? source)
    {
        SafeRelease(ref source);
        source = new CancellationTokenSource();
        return source.Token;
    }
}

/// <summary>Gives the work that fills an object a token of its own: the next work on the same object cancels it.</summary>
public sealed class CancellationTokenSourceHolder : Component
{
    private CancellationTokenSource? _cts;

    /// <summary>Ends with the object too, even one that was never active.</summary>
    public CancellationToken GetCancellationToken()
    {
        _cts ??= CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
        return _cts.Token;
    }

    public void Cancel() => CancellationTokenSourceHelper.SafeRelease(ref _cts);
}

public static class CancellationTokenSourceHolderExtensions
{
    /// <summary>A token that the next call for this object cancels, and its end too.</summary>
    public static CancellationToken AcquireExclusiveToken(this SceneObject sceneObject)
    {
        var holder = sceneObject.GetOrAdd<CancellationTokenSourceHolder>();
        holder.Cancel();
        return holder.GetCancellationToken();
    }

    public static CancellationToken AcquireExclusiveToken(this Component component) => component.Owner.AcquireExclusiveToken();
}
