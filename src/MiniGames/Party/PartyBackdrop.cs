namespace Tesmira.MiniGames;

/// <summary>A stage's wall and floor. They also fill the picture of a tall and narrow window, and stay in its middle when the camera follows the players.</summary>
public sealed class PartyBackdrop : Component
{
    protected override void OnCreate()
    {
        App.Frame.Watch(static () => StageLens.Tallness).Subscribe(tallness => Owner.LocalScale = new Vector3(tallness)).AddTo(this);
        App.Frame.Watch(static () => App.Scene.MainCamera?.Owner.Position.X ?? 0)
            .Subscribe(middle => Owner.LocalPosition = Owner.LocalPosition with { X = middle })
            .AddTo(this);
    }
}
