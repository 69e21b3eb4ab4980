namespace Tesmira.Worlds;

// Smooths what the user sees where the world moves a player at once: onto a seat, or off the ground.
public sealed partial class WorldPlayer
{
    private const float GlideSeconds = 0.45f;

    /// <summary>A player who is moved further than this doesn't glide there.</summary>
    private const float MaxGlideDistance = 2.5f;

    /// <summary>The camera ignores a jump up to this height in metres. Beyond that it follows the body.</summary>
    private const float MaxLeapHeight = 1.2f;

    /// <summary>The rate, per second, at which the camera catches up with a body that has landed higher up.</summary>
    private const float CameraRate = 8;

    /// <summary>The dust that rises where a leap begins and ends.</summary>
    [Authored]
    private readonly ParticleSystem? _dust;

    private SceneObject? _gliding;
    private bool _isLeaping;
    private float _leapBase;
    private float _leapHeight;

    /// <summary>The offset from the player to the point that a third-person camera follows, which stays on the ground during a jump.</summary>
    public Vector3 CameraOffset { get; private set; }

    /// <summary>Whether the body is still on its way to the player's pose.</summary>
    public bool IsGliding => _gliding != null;

    protected override int LateOrder => 30;

    /// <summary>Lets the body glide from that pose to the player's current one.</summary>
    public void GlideFrom(WorldPose from, SceneObject body)
    {
        body.KillTweens();
        body.LocalPosition = Vector3.Zero;
        body.LocalRotation = Quaternion.Identity;
        _gliding = null;
        if (Vector3.Distance(from.Position, Owner.Position) is 0 or > MaxGlideDistance)
            return;
        var back = Quaternion.Inverse(Owner.Rotation);
        var position = Vector3.Transform(from.Position - Owner.Position, back);
        var rotation = back * from.Rotation;
        _gliding = body;
        Show(1);
        Tween.Value(1, 0, GlideSeconds, Show).With(Ease.InOutQuad).BoundTo(body);

        void Show(float remaining)
        {
            body.LocalPosition = position * remaining;
            body.LocalRotation = Quaternion.Slerp(Quaternion.Identity, rotation, remaining);
        }
    }

    protected override void OnLate()
    {
        if (_isLeaping && (_hasFooting || Rigidbody.Kinematic))
        {
            _isLeaping = false;
            RaiseDust();
        }
        _leapHeight = _isLeaping ? Math.Clamp(Owner.Position.Y - _leapBase, 0, MaxLeapHeight) : _leapHeight * MathF.Exp(-CameraRate * App.Time.Delta);
        if (_gliding != null && _gliding.LocalPosition == Vector3.Zero)
            _gliding = null;
        CameraOffset = (_gliding != null ? _gliding.Position - Owner.Position : Vector3.Zero) - Vector3.UnitY * _leapHeight;
    }

    private void BeginLeap()
    {
        _leapBase = Owner.Position.Y - _leapHeight;
        _isLeaping = true;
        RaiseDust();
    }

    private void RaiseDust()
    {
        if (_dust == null)
            return;
        _dust.Stop(clear: true);
        _dust.Play();
    }
}
