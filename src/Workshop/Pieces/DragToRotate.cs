namespace Tesmira.Workshop;

/// <summary>
/// Turns its object, which carries the camera, against a finger that moves outside the interface. When released, it keeps turning and
/// slows to a stop.
/// </summary>
internal sealed class DragToRotate : Component
{
    private const float DegreesPerWidth = 260;
    private const float Friction = 6;

    private float _speed;

    protected override void OnUpdate()
    {
        var degrees = 0f;
        var isHeld = false;
        foreach (var touch in App.Input.Touches)
            if (!touch.TakenByUi)
            {
                isHeld = true;
                degrees -= (touch.Position.X - touch.Previous.X) / App.Screen.Width * DegreesPerWidth;
            }

        if (isHeld && App.Time.Delta > 0)
            _speed = _speed * 0.5f + degrees / App.Time.Delta * 0.5f;
        else if (!isHeld)
        {
            _speed *= MathF.Exp(-Friction * App.Time.Delta);
            degrees = _speed * App.Time.Delta;
        }
        Owner.LocalAngles += new Vector3(0, -degrees, 0);
    }
}
