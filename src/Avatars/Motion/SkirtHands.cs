namespace Tesmira.Avatars;

/// <summary>Lays the hands on a skirt: where one would sink into the cloth, its arm swings out, whatever the pose and however the skirt hangs.</summary>
internal sealed class SkirtHands : Component
{
    /// <summary>Half the thickness of a hand, in metres.</summary>
    private const float HandRadius = 0.02f;

    /// <summary>Where the fingertips are, on the way from the wrist to the fingers' last joints.</summary>
    private const float Fingertips = 1.2f;

    /// <summary>The skirt's sides meet in a bend of this width, so that no hand jumps from one to the next.</summary>
    private const float Bend = 0.05f;

    /// <summary>How far above the skirt's bones and below its hem it still holds hands off.</summary>
    private const float Margin = 0.05f;

    private SpringBone[] _sides = [];

    /// <summary>How deep below each side the point is.</summary>
    private float[] _depths = [];
    private Arm[] _arms = [];

    /// <summary>After the pose and inverse kinematics, and before everything that swings.</summary>
    protected override int LateOrder => 15;

    /// <param name="sides">The upper bones of the skirt, all around the legs.</param>
    public void Initialize(CharacterView character, SpringBone[] sides)
    {
        _sides = sides;
        _depths = new float[sides.Length];
        _arms =
        [
            new Arm(character, Bone.LeftArm, Bone.LeftHand, Bone.LeftHandMiddle3),
            new Arm(character, Bone.RightArm, Bone.RightHand, Bone.RightHandMiddle3),
        ];
    }

    /// <summary>Lays the hands of the current pose, which photos need between two frames.</summary>
    public void Lay()
    {
        foreach (var arm in _arms)
            arm.LayOn(this);
    }

    /// <summary>Animation only writes the bones that it moves. The others get their pose back before it.</summary>
    protected override void OnCreate() => App.Frame.Each(Stage.PreLate).Subscribe(_ => Release()).AddTo(this);

    protected override void OnLate() => Lay();

    private void Release()
    {
        foreach (var arm in _arms)
            arm.Release();
    }

    /// <summary>
    /// From a point of the hand to where it would lie on the cloth; zero if it is not in the skirt. In a lap the cloth lies on the legs, where
    /// poses lay the hands themselves.
    /// </summary>
    private Vector3 WayOut(Vector3 point)
    {
        var nearest = 0;
        for (var i = 0; i < _sides.Length; i++)
        {
            _depths[i] = DepthBelow(_sides[i], point);
            if (_depths[i] < _depths[nearest])
                nearest = i;
        }
        var side = _sides[nearest];
        var along = -Vector3.Transform(point, side.Bone.WorldToLocal).X;
        var way = Math.Min(_depths[nearest], Math.Min(along, side.Length - along) + Margin) * (1 - side.Hold);
        if (way <= 0)
            return default;
        var outwards = Vector3.Zero;
        for (var i = 0; i < _sides.Length; i++)
            outwards += Math.Max(_depths[nearest] + Bend - _depths[i], 0) * Vector3.Transform(Vector3.UnitY, _sides[i].Bone.Rotation);
        return Vector3.Normalize(outwards) * way * side.Bone.Scale.Y;
    }

    /// <summary>How deep below this side of the skirt a point is. The bones' Y axes point outwards.</summary>
    private static float DepthBelow(SpringBone side, Vector3 point) => side.Radius + HandRadius - Vector3.Transform(point, side.Bone.WorldToLocal).Y;

    private sealed class Arm(CharacterView character, string upper, string hand, string finger)
    {
        private readonly SceneObject _upper = character.GetTransform(upper)!;
        private readonly SceneObject _hand = character.GetTransform(hand)!;
        private readonly SceneObject _finger = character.GetTransform(finger)!;
        private Quaternion _posed;
        private Quaternion _laid;

        public void LayOn(SkirtHands skirt)
        {
            _posed = _upper.LocalRotation;
            SwingOut(_hand.Position, skirt);
            SwingOut(Vector3.Lerp(_hand.Position, _finger.Position, Fingertips), skirt);
            _laid = _upper.LocalRotation;
        }

        private void SwingOut(Vector3 point, SkirtHands skirt)
        {
            var reach = point - _upper.Position;
            var wayOut = skirt.WayOut(point);
            if (wayOut != default)
                _upper.Rotation = Rotations.Between(reach, reach + wayOut) * _upper.Rotation;
        }

        /// <summary>Gives the arm back its pose, unless it has another one by now.</summary>
        public void Release()
        {
            if (_laid != _posed && _upper != null && _upper.LocalRotation == _laid)
                _upper.LocalRotation = _posed;
        }
    }
}
