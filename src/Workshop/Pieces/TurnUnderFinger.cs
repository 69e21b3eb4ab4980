namespace Tesmira.Workshop;

/// <summary>Turns its object with the finger that moves beside the interface; let go, it turns on and comes to rest.</summary>
internal sealed class TurnUnderFinger : Component
{
    private const float DegreesPerWidth = 260;
    private const float Friction = 6;

    private float _speed;

    /// <summary>For an object that carries the camera.</summary>
    public bool Reversed { get; set; }

    protected override void OnUpdate()
    {
        var turned = 0f;
        var held = false;
        foreach (var touch in App.Input.Touches)
            if (!touch.TakenByUi)
            {
                held = true;
                turned -= (touch.Position.X - touch.Previous.X) / App.Screen.Width * DegreesPerWidth;
            }

        if (held && App.Time.Delta > 0)
            _speed = _speed * 0.5f + turned / App.Time.Delta * 0.5f;
        else if (!held)
        {
            _speed *= MathF.Exp(-Friction * App.Time.Delta);
            turned = _speed * App.Time.Delta;
        }
        Owner.LocalAngles += new Vector3(0, Reversed ? -turned : turned, 0);
    }
}
