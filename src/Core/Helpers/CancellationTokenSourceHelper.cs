namespace Tesmira.Core;

/// <summary>Cancels and replaces the source in a variable, in an order that is safe if the cancellation callbacks read that variable.</summary>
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

    /// <summary>The token is also cancelled when the object is destroyed, even if it was never active.</summary>
    public CancellationToken GetCancellationToken()
    {
        _cts ??= CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
        return _cts.Token;
    }

    public void Cancel() => CancellationTokenSourceHelper.SafeRelease(ref _cts);
}

public static class CancellationTokenSourceHolderExtensions
{
    /// <summary>A token that is cancelled by the next call for this object, and when the object is destroyed.</summary>
    public static CancellationToken AcquireExclusiveToken(this SceneObject sceneObject)
    {
        var holder = sceneObject.GetOrAdd<CancellationTokenSourceHolder>();
        holder.Cancel();
        return holder.GetCancellationToken();
    }

    public static CancellationToken AcquireExclusiveToken(this Component component) => component.Owner.AcquireExclusiveToken();
}
