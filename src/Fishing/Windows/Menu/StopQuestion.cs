namespace Tesmira.Fishing;

/// <summary>Asks the owner whether to end the game for everybody, as the live's close button does.</summary>
public sealed class StopQuestion(DialogFactory dialogs, MultiGameService multiGameService)
{
    public async Task Ask()
    {
        var game = multiGameService.LiveGame;
        // Meanwhile the game may end by itself, and another one begin.
        if (await dialogs.ConfirmGameEndAsync(CancellationToken.None) && multiGameService.LiveGame == game)
            multiGameService.StopMultiGame(forceQuit: false);
    }
}
