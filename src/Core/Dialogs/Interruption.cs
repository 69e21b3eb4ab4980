namespace Tesmira.Core;

/// <summary>
/// For what comes by itself, such as a viewer who asks to join, a reward or a notice: it waits while the user has their hands full, or
/// answers something that it would cover, or behind which it would lie unseen.
/// </summary>
public static class Interruption
{
    /// <summary>
    /// Some fields are open by themselves: the one for comments between two comments, and that of a live's title. One in which nothing happens for so long
    /// isn't waited for.
    /// </summary>
    private const double PauseSeconds = 5;

    /// <summary>Who thinks about half a comment isn't asked anything, but who leaves the desk then can still be.</summary>
    private const double DraftSeconds = 30;

    /// <summary>Whether the user clicks about, or holds a key or the joystick to walk.</summary>
    public static bool IsPressing => App.Input.Touches.Count > 0 || HasPressedWithin(Ui.PauseSeconds);

    /// <summary>Whether the user has their hands full.</summary>
    public static bool IsBusy => App.Scene.GetAll<IKeepsUserBusy>().Any(static activity => activity.IsUserBusy);

    /// <summary>Whether the user types at this moment, or has just chosen a field to do so. Calls wait no longer than this: the caller gives up.</summary>
    public static bool IsTyping => App.Ui.IsTyping && HasPressedWithin(PauseSeconds);

    /// <summary>The same, also while the user thinks about what they have begun to write.</summary>
    public static bool IsWriting => IsTyping || (App.Ui.EditedField is { HasDraft: true } && HasPressedWithin(DraftSeconds));

    /// <summary>Whether something would have to wait now.</summary>
    public static bool HasToWait => IsWriting || IsAnswering || IsBusy;

    /// <summary>Whether something is open that the user has to answer or close before they go on.</summary>
    private static bool IsAnswering =>
        // What follows from the answer may make the interruption needless, or be covered by it.
        App.Scene.GetAll<BaseDialog>().Any(static dialog => dialog.IsFading)
        || App.Scene.GetAll<BackKeyTarget>().Any(static target => target.IsReady() && target.IsQuestion);

    /// <summary>
    /// If several wait for the same moment, they come one after the other. What comes then takes no taps or keys in its first moment: they were
    /// meant for something else.
    /// </summary>
    /// <param name="cancellationToken">Ends the wait.</param>
    /// <param name="evenIfBusy">For what belongs to the very thing that the user is busy with, such as a game's rewards.</param>
    /// <param name="isStillDue">For what the user may no longer need after the wait. If so, the result is false and no tap is held back.</param>
    /// <param name="awaitsPause">False for what the user has asked for: their next tap is meant for it.</param>
    public static async Task<bool> WaitForTurnAsync(
        CancellationToken cancellationToken,
        bool evenIfBusy = false,
        Func<bool>? isStillDue = null,
        bool awaitsPause = true
    )
    {
        await App.Frame.Until(() => !IsWriting && !IsAnswering && (evenIfBusy || !IsBusy), cancellationToken);
        if (isStillDue?.Invoke() == false)
            return false;
        App.Ui.GuardFirstMoment(awaitsPause);
        return true;
    }

    private static bool HasPressedWithin(double seconds) => App.Time.UnscaledNow - App.Input.PressedAt < seconds;
}
