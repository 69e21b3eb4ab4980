namespace Tesmira.MiniGames.ZadovadoduVar;

/// <summary>Spins while a row of the leaderboard loads.</summary>
public sealed class PlaceholderLoadingView : Component
{
    [Authored]
    private readonly SceneObject _loadingImage;

    /// <summary>Seconds for one revolution.</summary>
    [Authored]
    private readonly float _duration = 1;

    protected override void OnEnable() =>
        Tween.Value(0, -360, _duration, angle => _loadingImage.LocalAngles = new Vector3(0, 0, angle)).With(Ease.Linear).Repeat(-1).BoundTo(this);

    protected override void OnDisable() => this.KillTweens();
}
