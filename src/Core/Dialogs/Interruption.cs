namespace Tesmira.Core;

/// <summary>
/// For what comes by itself, such as a viewer who asks to join, a reward or a notice: it waits while the user has their hands full, or
/// answers something that it would cover, or behind which it would lie unseen.
/// </summary>
public static class Interruption
{
    /// <summary>Whether the user has their hands full.</summary>
    public static bool IsBusy
    {
        get
        {
            foreach (var activity in App.Scene.GetAll<IKeepsUserBusy>())
                if (activity.IsUserBusy)
                    return true;
            return false;
        }
    }

    /// <summary>If several wait for the same moment, they come one after the other.</summary>
    /// <param name="cancellationToken">Ends the wait.</param>
    /// <param name="evenIfBusy">For what belongs to the very thing that the user is busy with, such as a game's rewards.</param>
    public static Task WaitForTurnAsync(CancellationToken cancellationToken, bool evenIfBusy = false) =>
        App.Frame.Until(() => !IsWriting && !IsAnswering() && (evenIfBusy || !IsBusy), cancellationToken);

    /// <summary>Not in an empty field: the one for comments stays open between two comments.</summary>
    private static bool IsWriting => App.Ui.EditedField is { Text: not "" } || App.Input.Composition != "";

    private static bool IsAnswering()
    {
        foreach (var target in App.Scene.GetAll<BackKeyTarget>())
            if (target.IsReady() && target.IsQuestion)
                return true;
        return false;
    }
}
