namespace Tesmira.Features;

/// <summary>A view that a game opens, opens again and closes by name.</summary>
public class SynchronizedViewBase : Component
{
    public virtual Task InitWithBindData(object? bindData) => Task.CompletedTask;

    /// <summary>Called when the game opens the view while it is already open.</summary>
    public virtual Task ReInstantiateView(object? bindData) => Task.CompletedTask;

    /// <summary>Awaited before <see cref="RunDestroyTasks"/>.</summary>
    public virtual Task RunDestroyAsyncTasks() => Task.CompletedTask;

    public virtual void RunDestroyTasks()
    {
        if (this != null)
            Owner.Destroy();
    }
}
