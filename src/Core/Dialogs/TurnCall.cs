namespace Tesmira.Core;

/// <summary>
/// Tells users whose turn it is in a game, while a panel that they have opened lies over what they should press. A click closes the panel. A question
/// has to be answered first.
/// </summary>
public sealed class TurnCall : Component
{
    private const float SecondsBetweenLooks = 0.4f;

    /// <summary>Longer than any panel takes to fade out.</summary>
    private const float SecondsToClose = 0.4f;

    [Authored]
    private readonly Button _turnButton;

    private readonly AsyncLock _returning = new();

    /// <summary>The panel that the back key would close, if it lies over the user's move.</summary>
    private static BackKeyTarget? Panel =>
        App.Scene.GetAll<IAwaitsMove>().Any(static game => game.Move is { ActiveInScene: true } move && move.IsCovered())
        && BackKey.FrontToClose is { IsPanel: true } front
            ? front
            : null;

    protected override void OnCreate()
    {
        Observable.Interval(TimeSpan.FromSeconds(SecondsBetweenLooks)).Subscribe(_ => _turnButton.Owner.Active = Panel != null).AddTo(this);
        _turnButton.Clicked.Subscribe(_ => _returning.TryRunAsync(ReturnToGameAsync, Lifetime).Forget()).AddTo(this);
    }

    /// <summary>Closes one panel after the other, but not a question with which one of them answers.</summary>
    private static async Task ReturnToGameAsync(CancellationToken cancel)
    {
        var lastOpenedAt = double.PositiveInfinity;
        while (Panel is { } panel && panel.OpenedAt < lastOpenedAt)
        {
            lastOpenedAt = panel.OpenedAt;
            panel.Press();
            await App.Frame.Delay(SecondsToClose, cancel);
        }
    }
}
