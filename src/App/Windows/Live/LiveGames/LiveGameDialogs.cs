namespace Tesmira.Features;

public static class LiveGameDialogs
{
    /// <summary>Asks the live's owner for confirmation, because the game ends for all players.</summary>
    public static Task<bool> ConfirmGameEndAsync(this DialogFactory dialogs, CancellationToken cancel) =>
        dialogs.ConfirmAsync(Localizer.GetString(Label.LiveGameConfirmEnd), Label.CommonEnd, Label.CommonStay, cancel);

    /// <summary>Asks the same about a world, which isn't played but left. The live goes on.</summary>
    public static Task<bool> ConfirmWorldExitAsync(this DialogFactory dialogs, string world, CancellationToken cancel) =>
        dialogs.ConfirmAsync(
            Localizer.GetFormattedString(Label.LiveWorldConfirmLeave, world),
            Localizer.GetString(Label.LiveWorldConfirmLeaveSubtext),
            Label.LiveExit,
            Label.CommonStay,
            cancel
        );

    /// <summary>The same when the owner has chosen another world or a game, where all go on to.</summary>
    public static Task<bool> ConfirmWorldChangeAsync(this DialogFactory dialogs, string world, string next, CancellationToken cancel) =>
        dialogs.ConfirmAsync(Localizer.GetFormattedString(Label.LiveWorldConfirmChange, world, next), Label.LiveExit, Label.CommonStay, cancel);
}
