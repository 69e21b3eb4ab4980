namespace Tesmira.Features;

/// <summary>Counts down before a photo of the live, so that the owner can strike a pose. A tap on the dial, or the back key, calls the photo off.</summary>
public sealed class SelfTimer : Component, IKeepsUserBusy
{
    private const int Seconds = 3;

    /// <summary>Until the host shows the photo, which would cover whatever comes meanwhile.</summary>
    private const double SecondsToDevelop = 1.5;

    private double _takenAt = double.NegativeInfinity;

    [Authored]
    private readonly Button _dial;

    [Authored]
    private readonly TextGraphic _count;

    /// <summary>Whether a photo is on its way.</summary>
    public bool IsRunning => _dial.Owner.Active;

    bool IKeepsUserBusy.IsUserBusy => IsRunning || App.Time.UnscaledNow - _takenAt < SecondsToDevelop;

    /// <summary>Is cancelled when the photo is called off.</summary>
    public async Task RunAsync(CancellationToken cancellationToken)
    {
        using var calledOff = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken);
        _dial.Owner.Active = true;
        using var pressed = _dial.ClickedOrBackKey().Subscribe(_ => calledOff.Cancel());
        try
        {
            for (var left = Seconds; left > 0; left--)
            {
                _count.Text = $"{left}";
                await App.Frame.Delay(1, calledOff.Token);
            }
            _takenAt = App.Time.UnscaledNow;
        }
        finally
        {
            if (_dial != null)
                _dial.Owner.Active = false;
        }
    }
}
