namespace Tesmira.Features;

/// <summary>Dark spots where an avatar touches the floor. They shrink while it is in the air.</summary>
public sealed class FloorShadow : Component
{
    /// <summary>The height of the toe bones while the foot stands on the floor.</summary>
    private const float ToesHeight = 0.05f;
    private const float HeightWithoutShadow = 0.6f;

    [Authored]
    private readonly AvatarModerator _moderator;

    [Authored]
    private readonly SceneObject _leftSpot;

    [Authored]
    private readonly SceneObject _rightSpot;

    [Authored]
    private readonly SceneObject _bodySpot;

    private SceneObject? _leftToes;
    private SceneObject? _rightToes;

    /// <summary>The height of the floor below an avatar in a leap or on a swing; null while its root stands on the floor.</summary>
    public float? Floor { get; set; }

    protected override void OnStart()
    {
        _moderator.OnAvatarConstructed.Subscribe(_ => FindFeet()).AddTo(this);
        FindFeet();
    }

    protected override void OnLate()
    {
        var isShown = _leftToes != null && _rightToes != null && _leftToes.ActiveInScene;
        _leftSpot.Active = isShown;
        _rightSpot.Active = isShown;
        _bodySpot.Active = isShown;
        if (!isShown)
            return;
        var left = PlaceUnder(_leftToes!, _leftSpot);
        var right = PlaceUnder(_rightToes!, _rightSpot);
        _bodySpot.Position = (left + right) / 2;
        KeepLevel(_bodySpot);
    }

    private void FindFeet()
    {
        _leftToes = _moderator.CharacterView.GetTransform(Bone.LeftToeBase);
        _rightToes = _moderator.CharacterView.GetTransform(Bone.RightToeBase);
    }

    /// <summary>Puts the spot under the foot, and returns its position.</summary>
    private Vector3 PlaceUnder(SceneObject toes, SceneObject spot)
    {
        var floor = Floor ?? _moderator.Owner.Position.Y;
        spot.LocalScale = new Vector3(1 - Math.Clamp((toes.Position.Y - floor - ToesHeight) / HeightWithoutShadow, 0, 1));
        var position = ((toes.Position + toes.Parent!.Position) / 2) with { Y = floor };
        spot.Position = position;
        KeepLevel(spot);
        return position;
    }

    /// <summary>A swing tilts the avatar, but not the floor.</summary>
    private void KeepLevel(SceneObject spot) => spot.Angles = new(0, _moderator.Owner.Angles.Y, 0);
}
