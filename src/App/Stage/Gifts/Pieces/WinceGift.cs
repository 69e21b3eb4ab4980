namespace Tesmira.Features;

/// <summary>The owner winces when a piece of it appears, as where it has hit their head. A face that a tracker sees remains their own.</summary>
public sealed class WinceGift : GiftBehaviour
{
    [Authored]
    private readonly SceneObject _impact;

    protected override bool SetUp()
    {
        if (Gift.HasAuthority)
            _impact.Activated.Subscribe(static _ => App.Scene.Get<IdleFace>()?.Show(FaceExpression.Wincing)).AddTo(this);
        return true;
    }
}
