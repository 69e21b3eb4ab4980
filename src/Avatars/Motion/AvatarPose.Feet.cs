namespace Tesmira.Avatars;

// Standing on the floor, with and without heels.
public sealed partial class AvatarPose
{
    /// <summary>In metres. A stool's height and that of the standing avatar's head add up to this, so the shorter get the higher stools.</summary>
    private const float StoolHeightHeadBase = 1.4f;
    private const float SameRotation = 0.999999f;
    private readonly float _heelAngle;
    private readonly float _soleThicknessOffset;
    private readonly float _standingToesY;
    private readonly AvatarPoseBone[] _feetAndToes;
    private readonly Quaternion[] _liftedFeet = new Quaternion[4];
    private float _footOffsetY;

    /// <summary>Height of a stool on which the avatar would sit.</summary>
    public float StoolHeight { get; private set; }

    /// <summary>Leaves the feet as they are.</summary>
    public bool IgnoreApplyHeelSole { get; set; }

    private ReadOnlySpan<AvatarPoseBone> Feet => _feetAndToes.AsSpan(0, 2);
    private ReadOnlySpan<AvatarPoseBone> Toes => _feetAndToes.AsSpan(2);

    private float LowerToesY => Math.Min(_bones.LeftToeBase.Transform.Position.Y, _bones.RightToeBase.Transform.Position.Y);

    /// <summary>How far the lower foot stands above the floor.</summary>
    public float GetCurrentFootYPosition() => IgnoreApplyHeelSole ? 0 : LowerToesY - Root.Position.Y - _footOffsetY;

    public void UpdateFootOffsetYAndStoolHeight(float soleThicknessOffset, float bodySizeScale)
    {
        _footOffsetY = soleThicknessOffset * bodySizeScale + LowerToesY - Root.Position.Y;
        StoolHeight = StoolHeightHeadBase - _bones.Head.Transform.Position.Y + Root.Position.Y;
    }

    /// <summary>Lifts the heels; call it once a frame, before <see cref="Update"/>. Feet that no animation has written since stay lifted.</summary>
    public void ApplyHeelSole()
    {
        if (IgnoreApplyHeelSole)
            return;
        Settle(_soleThicknessOffset);
        var isLifted = true;
        for (var i = 0; i < _feetAndToes.Length; i++)
            isLifted &= Quaternion.Dot(_feetAndToes[i].Transform.LocalRotation, _liftedFeet[i]) > SameRotation;
        if (isLifted)
            return;
        TiltFeet(_heelAngle);
        for (var i = 0; i < _feetAndToes.Length; i++)
            _liftedFeet[i] = _feetAndToes[i].Transform.LocalRotation;
    }

    /// <summary>Puts the feet down as if the avatar were barefoot.</summary>
    public void RemoveHeelSole()
    {
        if (!HeelSoleParameter.HasHeelSoleParameter(_bones.LeftFoot.Transform))
            return;
        Settle(0);
        TiltFeet(-_heelAngle);
    }

    /// <summary>Raises or lowers the avatar until its lower foot is on the ground. Call it after <see cref="Update"/>.</summary>
    /// <param name="ground">Its height in the world.</param>
    /// <param name="maxDrop">How far it may be lowered.</param>
    public void PutFeetOn(float ground, float maxDrop) => Root.Position += Math.Max(ground + _standingToesY - LowerToesY, -maxDrop) * Vector3.UnitY;

    /// <summary>Where the hips are, but at the height of the lower foot, in the space in which the avatar stands.</summary>
    private Vector3 PlaceOfBody()
    {
        var place = _bones.Hips.Transform.Position with { Y = LowerToesY };
        return Root.Parent is { } ground ? Vector3.Transform(place, ground.WorldToLocal) : place;
    }

    /// <summary>Puts the soles on the floor.</summary>
    private void Settle(float soleThicknessOffset)
    {
        UpdateFootOffsetYAndStoolHeight(soleThicknessOffset, _bodySizeChanger.RootScale.CurrentValue);
        Root.LocalPosition = Root.LocalPosition with { Y = -GetCurrentFootYPosition() };
    }

    /// <summary>Turns the feet down and the toes back up.</summary>
    private void TiltFeet(float heelAngle)
    {
        for (var i = 0; i < _feetAndToes.Length; i++)
        {
            _feetAndToes[i].Bone.ApplyRotationAdd(Rotations.FromAngles(0, 0, i < 2 ? heelAngle : -heelAngle));
            _feetAndToes[i].FinishTransition();
        }
    }
}
