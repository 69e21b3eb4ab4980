namespace Engine;

/// <summary>Moves what is beside it for as long as something moves; then it switches itself off, so that rest costs nothing.</summary>
internal sealed class Motor : Component
{
    protected override int LateOrder => 30;

    /// <summary>Calls <see cref="IMoving.Move"/> from now on in every frame, late.</summary>
    public static void Start(Component moving)
    {
        if (!moving.Running)
            return;
        var motor = moving.Owner.Get<Motor>() ?? moving.Owner.Add<Motor>();
        motor.Enabled = true;
    }

    protected override void OnLate()
    {
        var busy = false;
        foreach (var part in Owner.GetAll<IMoving>())
            busy |= ((Component)part).Running && part.Move(App.Time.UnscaledDelta);
        Enabled = busy;
    }
}

internal interface IMoving
{
    /// <summary>One step; false when it has come to rest.</summary>
    bool Move(float seconds);
}
