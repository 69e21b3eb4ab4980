/*
 * Plays a fixed loop of test poses for a head. The caller passes the time since its last call to
 * Step, then reads Pos, Rot and BlendShapes. Each phase lasts 200 steps, about 6.7 seconds, and
 * its flags choose the axes that move; depth and jaw move in each phase.
 */
namespace Tesmira.Features;

/// <summary>A scripted head, for trying an avatar without a camera: it turns and moves in all ways, alone and combined, and speaks.</summary>
public sealed class AutoMotion
{
    private const float StepsPerSecond = 30;
    private const float StepsUnitSeconds = 200 / StepsPerSecond;

    private static readonly Moves[] Phases =
    [
        Moves.RotX,
        Moves.RotX | Moves.RotY,
        Moves.RotX | Moves.RotY | Moves.RotZ,
        Moves.RotX | Moves.RotZ,
        Moves.RotZ,
        Moves.RotY | Moves.RotZ,
        Moves.RotY,
        Moves.PosX,
        Moves.PosY,
        Moves.PosX | Moves.PosY,
        Moves.RotY | Moves.PosX,
        Moves.RotX | Moves.PosY,
        Moves.RotX | Moves.RotY | Moves.RotZ | Moves.PosX | Moves.PosY,
    ];

    private float _elapsedTime;
    private int _phase;

    public AutoMotion() => ResetPosRot();

    [Flags]
    private enum Moves
    {
        RotX = 1,
        RotY = 2,
        RotZ = 4,
        PosX = 8,
        PosY = 16,
    }

    public Vector3 Pos { get; private set; }

    /// <summary>In degrees.</summary>
    public Vector3 Rot { get; private set; }
    /// <summary>
    /// One dictionary that Step changes in place, so a reader that keeps a reference to it sees the
    /// later values.
    /// </summary>
    public Dictionary<string, float> BlendShapes { get; } = BlendShapeLocation.DictionaryZero();

    public void Step(float deltaTime)
    {
        // Taken before deltaTime is added, so the first call shows time zero: swing 0 and the jaw
        // half open.
        var steps = _elapsedTime * StepsPerSecond;
        var swing = MathF.Sin(0.03f * steps);
        BlendShapes[BlendShapeLocation.JawOpen] = 0.5f * swing + 0.5f;
        Pos = new Vector3(
            On(Moves.PosX) * 0.15f * (MathF.Sin(0.01f * steps) + 1),
            On(Moves.PosY) * 0.5f * swing,
            0.6f * (MathF.Sin(0.02f * steps) + 1)
        );
        Rot = TrackingFace.DefaultRot + swing * new Vector3(89 * On(Moves.RotX), 90 * On(Moves.RotY), 90 * On(Moves.RotZ));
        _elapsedTime += deltaTime;
        // The remainder carries over, so phases keep their pace on slow frames: 15 seconds from
        // zero pass two phases and leave 1.67. The call that ends a phase leaves the rest pose.
        while (_elapsedTime >= StepsUnitSeconds)
        {
            ResetPosRot();
            _phase = (_phase + 1) % Phases.Length;
            _elapsedTime -= StepsUnitSeconds;
        }
    }

    public void ResetPosRot()
    {
        Pos = new Vector3(0, 0, TrackingFace.DefaultPosZ);
        Rot = TrackingFace.DefaultRot;
    }

    private float On(Moves move) => Phases[_phase].HasFlag(move) ? 1 : 0;
}
