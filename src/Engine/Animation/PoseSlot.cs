/*
 * Connects one slot of a pose with the scene value that it moves. Find picks the object or
 * component for a track's target, and the constructor reads the value that is there. After the
 * clips are mixed, Write fetches the slot's result from the pose and stores it through the setter
 * for its kind. Behind compares the present value with the last one written, to tell changes made
 * by other code from the animation's own output.
 */
namespace Engine;

/// <summary>The object or component behind a slot of a pose.</summary>
internal sealed class PoseSlot
{
    private readonly TrackKind _kind;
    private readonly string _shape;
    private readonly SceneObject _object;
    private readonly EngineObject _holder;
    private readonly AnimatedMember? _member;
    private Dictionary<int, Sprite>? _sprites;

    /// <summary>What the slot held before animation touched it.</summary>
    private Vector4 _behind;
    private Vector4 _written = new(float.NaN);

    private PoseSlot(TrackTarget target, SceneObject owner, EngineObject holder, AnimatedMember? member)
    {
        _kind = target.Kind;
        _shape = target.Member;
        _object = owner;
        _holder = holder;
        _member = member;
        // Must stay last, because Read depends on the fields set above.
        _behind = Read();
    }

    public bool Alive => _holder.Alive;

    /// <summary>The slot of a track on its object, or null when the object has nothing like it.</summary>
    public static PoseSlot? Find(TrackTarget target, SceneObject owner)
    {
        if (target.Kind == TrackKind.BlendShape)
            return owner.Get<SkinnedRenderer>() is { } renderer ? new PoseSlot(target, owner, renderer, null) : null;
        if (target.Kind == TrackKind.Material)
            return owner.Get<Renderer>() is { } drawn && drawn.MaterialWith(target.Member) != null
                ? new PoseSlot(target, owner, drawn, AnimatedMember.OfMaterial(target.Member))
                : null;
        if (target.Kind == TrackKind.Sprite)
            return ((Component?)owner.Get<Image>() ?? owner.Get<SpriteRenderer>()) is { } shown ? OfSprites(target, shown) : null;
        // Position, rotation and scale belong to the object itself and need no member.
        if (target.Kind != TrackKind.Member)
            return new PoseSlot(target, owner, owner, null);
        if (AnimatedMember.OfObject(target.Member) is { } own)
            return new PoseSlot(target, owner, owner, own);

        // Only the first dot splits: "A.b.c" means member "b.c" of a component called "A". Without
        // a dot no component can match. A component that fits by name but lacks the member is
        // passed over for the next one.
        var dot = target.Member.IndexOf('.');
        foreach (var component in owner.GetAll<Component>())
            if (
                dot > 0
                && IsCalled(component.GetType(), target.Member.AsSpan(0, dot))
                && AnimatedMember.Of(component.GetType(), target.Member[(dot + 1)..]) is { } member
            )
                return new PoseSlot(target, owner, component, member);
        return null;
    }

    /// <summary>Registers the sprites that a track refers to by number.</summary>
    public void AddSprites(AnimationTrack track)
    {
        // Only slots made by OfSprites have the dictionary, so a track with sprites must have a
        // sprite target. Clips that share the slot add to the same dictionary, and a repeated
        // number replaces the earlier sprite.
        if (track.Sprites != null)
            foreach (var (number, sprite) in track.Sprites)
                _sprites![number] = sprite;
    }

    public void Write(Pose pose, int slot)
    {
        var covered = pose.Covered(slot);
        // A sprite changes only when the clips decide at least half. Two layers of weight 0.3
        // cover 1 - 0.7 * 0.7 = 0.51, so the front one's sprite is shown, with its share of 0.3
        // against 0.21.
        if (_kind == TrackKind.Sprite && covered >= 0.5f)
            Write(pose.Strongest(slot));
        else if (_kind != TrackKind.Sprite && covered > 0)
            Write(pose.Over(slot, covered < 1 ? Behind() : default));
    }

    /// <summary>What a weight below 1 lets through: the value that code has written since the last frame, else the one before animation.</summary>
    private Vector4 Behind()
    {
        // Taking the animation's own output as the value behind would pull the slot closer to the
        // clip with each frame. Example: animation wrote 2 and code then set 5, so 5 lies behind;
        // a clip value of 1 at cover 0.25 gives 0.25 * 1 + 0.75 * 5 = 4.
        var now = Read();
        // Before the first write, this compares with NaN. All comparisons with NaN are false, so it must be "is not <" and not ">=".
        if (Vector4.DistanceSquared(now, _written) is not < 1e-10f)
            _behind = now;
        return _behind;
    }

    private Vector4 Read() =>
        _kind switch
        {
            TrackKind.Position => new Vector4(_object.LocalPosition, 0),
            TrackKind.Rotation => _object.LocalRotation.AsVector4(),
            TrackKind.Scale => new Vector4(_object.LocalScale, 0),
            TrackKind.BlendShape => new Vector4(((SkinnedRenderer)_holder).GetBlendShape(_shape), 0, 0, 0),
            _ => _member!.Read(_holder),
        };

    private void Write(Vector4 value)
    {
        // Behind expects to read this back to within about 0.00001; a larger difference counts as
        // a change by other code.
        _written = value;
        switch (_kind)
        {
            case TrackKind.Position:
                _object.LocalPosition = value.AsVector3();
                break;
            case TrackKind.Rotation:
                _object.LocalRotation = value.AsQuaternion();
                break;
            case TrackKind.Scale:
                _object.LocalScale = value.AsVector3();
                break;
            case TrackKind.BlendShape:
                ((SkinnedRenderer)_holder).SetBlendShape(_shape, value.X);
                break;
            default:
                _member!.Write(_holder, value);
                break;
        }
    }

    private static PoseSlot OfSprites(TrackTarget target, Component shown)
    {
        // Still empty when the constructor reads the first value; AddSprites fills it afterwards.
        var sprites = new Dictionary<int, Sprite>();
        return new PoseSlot(target, shown.Owner, shown, AnimatedMember.OfSprites(sprites)) { _sprites = sprites };
    }

    private static bool IsCalled(Type? type, ReadOnlySpan<char> name)
    {
        // The name of a base class matches too, without its namespace and with exact case.
        for (; type != null; type = type.BaseType)
            if (name.SequenceEqual(type.Name))
                return true;
        return false;
    }
}
