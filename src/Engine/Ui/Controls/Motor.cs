namespace Engine;

/// <summary>Moves the components on its object in each frame until all have come to rest; then it disables itself and costs nothing.</summary>
internal sealed class Motor : Component
{
    protected override int LateOrder => 30;

    /// <summary>Calls <see cref="IMoving.Move"/> in the Late stage of every frame from now on.</summary>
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
    /// <summary>Moves by one step; returns false when it has come to rest.</summary>
    bool Move(float seconds);
}
