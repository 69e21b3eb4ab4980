namespace Tesmira.Core;

/// <summary>
/// For what comes by itself, such as a viewer who asks to join: it waits while the user answers something that it would cover, or behind which it
/// would lie unseen.
/// </summary>
public static class Interruption
{
    private static bool IsUserBusy => IsWriting || App.Scene.GetAll<BackKeyTarget>().Any(static target => target.IsReady() && IsQuestion(target));

    private static bool IsWriting => App.Scene.GetAll<InputField>().Any(static input => input is { Editing: true, Text: not "" });

    public static Task WaitForTurnAsync(CancellationToken cancellationToken) => App.Frame.Until(static () => !IsUserBusy, cancellationToken);

    private static bool IsQuestion(BackKeyTarget target) => target.Layer is UiLayer.GameDialog or UiLayer.Reveal or UiLayer.Dialog or UiLayer.Host;
}
