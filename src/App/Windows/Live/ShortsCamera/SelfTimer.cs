namespace Tesmira.Features;

/// <summary>Counts down before a photo of the live, so that the owner can strike a pose.</summary>
public sealed class SelfTimer : Component
{
    private const int Seconds = 3;

    [Authored]
    private readonly SceneObject _dial;

    [Authored]
    private readonly TextGraphic _count;

    /// <summary>Whether a photo is on its way.</summary>
    public bool IsRunning => _dial.Active;

    public async Task RunAsync(CancellationToken cancellationToken)
    {
        _dial.Active = true;
        for (var left = Seconds; left > 0; left--)
        {
            _count.Text = $"{left}";
            await App.Frame.Delay(1, cancellationToken);
        }
        _dial.Active = false;
    }
}
