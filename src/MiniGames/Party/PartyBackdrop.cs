namespace Tesmira.MiniGames;

/// <summary>A stage's wall and floor, which also fill the picture of a tall and narrow window.</summary>
public sealed class PartyBackdrop : Component
{
    protected override void OnCreate() =>
        App.Frame.Watch(static () => StageLens.Tallness).Subscribe(tallness => Owner.LocalScale = new Vector3(tallness)).AddTo(this);
}
