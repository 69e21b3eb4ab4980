namespace Tesmira.Avatars;

/// <summary>Moves an object, or one above it, along a line.</summary>
public sealed class TweenController
{
    [Authored]
    public Vector3 StartPos { get; set; }

    [Authored]
    public Vector3 EndPos { get; set; }

    /// <summary>In seconds.</summary>
    [Authored]
    public float Time { get; set; }

    [Authored]
    public float Delay { get; set; }

    [Authored]
    public Ease TweenEaseType { get; set; } = Ease.InQuad;

    [Authored]
    public TweenTarget Target { get; set; }

    /// <summary>Puts the object at the start of the line and moves it along. An earlier movement of the object stops where it is.</summary>
    public void StartTween(SceneObject? target, Action? callback = null)
    {
        if (target == null)
            return;
        target.KillTweens();
        var moved = ObjectToMove(target);
        moved.LocalPosition = StartPos;
        moved.MoveTo(EndPos, Time).With(TweenEaseType).Delay(Delay).BoundTo(target).Then(() => callback?.Invoke());
    }

    /// <summary>Jumps to the end of the line. The callback of <see cref="StartTween"/> is not called.</summary>
    public void ForceEndTween(SceneObject? target)
    {
        if (target == null)
            return;
        target.KillTweens();
        ObjectToMove(target).LocalPosition = EndPos;
    }

    private SceneObject ObjectToMove(SceneObject target) =>
        Target switch
        {
            TweenTarget.Self => target,
            TweenTarget.Parent => target.Parent!,
            _ => target.Parent!.Parent!,
        };
}

/// <summary>Which object moves.</summary>
public enum TweenTarget
{
    Self,
    Parent,
    GrandParent,
}
