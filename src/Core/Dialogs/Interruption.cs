namespace Tesmira.Core;

/// <summary>
/// For what comes by itself, such as a viewer who asks to join, a reward or a notice: it waits while the user answers something that it would
/// cover, or behind which it would lie unseen.
/// </summary>
public static class Interruption
{
    /// <summary>If several wait for the same moment, they come one after the other.</summary>
    public static Task WaitForTurnAsync(CancellationToken cancellationToken) =>
        App.Frame.Until(static () => !IsWriting && !IsAnswering(), cancellationToken);

    private static bool IsWriting => App.Ui.Focus != null && App.Ui.Focus.Get<InputField>() is { Editing: true, Text: not "" };

    private static bool IsAnswering()
    {
        foreach (var target in App.Scene.GetAll<BackKeyTarget>())
            if (target.IsReady() && target.IsQuestion)
                return true;
        return false;
    }
}
