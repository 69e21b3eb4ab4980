namespace Tesmira.Features;

/// <summary>Shows the Loading window while another one is prepared. It starts the preparation, and the other window replaces it.</summary>
public sealed class LoadingService
{
    /// <summary>The preparation that the Loading window starts.</summary>
    public Action? SomeAction { get; private set; }

    /// <summary>Opens the Loading window in place of the top window.</summary>
    public void Transition(Action action)
    {
        SomeAction = action;
        RootNavigator.GetRouter().Transition(WindowType.Loading);
    }

    /// <summary>Opens the Loading window in place of all windows, and resets the avatar.</summary>
    public void ResetTransition(Action action)
    {
        SomeAction = action;
        RootNavigator.GetRouter().ResetLoading();
    }
}
