namespace Tesmira.Features;

/// <summary>Covers the way to a window that takes its time: the Loading window begins it, and goes when the other one comes.</summary>
public sealed class LoadingService
{
    /// <summary>What the Loading window begins.</summary>
    public Action? SomeAction { get; private set; }

    /// <summary>In place of the top window.</summary>
    public void Transition(Action action)
    {
        SomeAction = action;
        RootNavigator.GetRouter().Transition(WindowType.Loading);
    }

    /// <summary>In place of all windows, while the avatar begins anew.</summary>
    public void ResetTransition(Action action)
    {
        SomeAction = action;
        RootNavigator.GetRouter().ResetLoading();
    }
}
