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
        Owner.LocalAngles += new Vector3(0, -turned, 0);
    }
}
