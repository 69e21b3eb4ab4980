namespace Tesmira.Features;

/// <summary>Frames the heads of everybody on stage, as each device sees them. In a world, where people walk about, it stays before the owner.</summary>
public sealed class PhotoFrameGift : GiftBehaviour
{
    /// <summary>From the joint of the head to the edge of the hair, and to the neck.</summary>
    private const float HairAside = 0.16f;
    private const float NeckBelow = 0.1f;

    /// <summary>The white around the picture, and below it, where the names are.</summary>
    private const float Border = 0.03f;
    private const float Paper = 0.12f;

    /// <summary>Room to move one's head without swaying the frame. It becomes smaller when somebody has left.</summary>
    private const float Air = 0.02f;
    private const float MinShrink = 0.1f;
    private const float SecondsToFollow = 0.2f;

    /// <summary>What it frames as it was made.</summary>
    private static readonly Rect Usual = new(-0.205f, -0.18f, 0.41f, 0.45f);

    [Inject]
    private readonly MainCameraService _mainCameraService;

    [Authored]
    private readonly SceneObject _left;

    [Authored]
    private readonly SceneObject _right;

    [Authored]
    private readonly SceneObject _top;

    [Authored]
    private readonly SceneObject _bottom;

    [Authored]
    private readonly SceneObject _heart;

    [Authored]
    private readonly SceneObject _star;

    /// <summary>With the names.</summary>
    [Authored]
    private readonly SceneObject _board;

    private Rect _shown = Usual;
    private Rect _goal;

    protected override bool SetUp()
    {
        _goal = WithAir(FindHeads());
        Show(_goal);
        return true;
    }

    protected override void OnLate()
    {
        if (Gift == null)
            return;
        var heads = FindHeads();
        var picture = WithAir(heads);
        var shrink = _goal.Size - picture.Size;
        if (!_goal.Contains(heads.Min) || !_goal.Contains(heads.Max) || Math.Max(shrink.X, shrink.Y) > MinShrink)
            _goal = picture;
        var part = 1 - MathF.Exp(-App.Time.Delta / SecondsToFollow);
        Show(Between(Vector2.Lerp(_shown.Min, _goal.Min, part), Vector2.Lerp(_shown.Max, _goal.Max, part)));
    }

    private static Rect WithAir(Rect heads) => Between(heads.Min - new Vector2(Air), heads.Max + new Vector2(Air));

    private static Rect Between(Vector2 min, Vector2 max) => new(min.X, min.Y, max.X - min.X, max.Y - min.Y);

    /// <summary>In its own measures. It is nearer to the camera than the people, and so smaller than what they take.</summary>
    private Rect FindHeads()
    {
        var min = Usual.Min + new Vector2(Air);
        var max = Usual.Max - new Vector2(Air);
        if (Gift.IsInWorld || _mainCameraService.GetMainCamera() is not { } camera)
            return Between(min, max);
        var eye = Vector3.Transform(camera.Owner.Position, Owner.WorldToLocal);
        foreach (var avatar in FacesOnScreen.FindAvatars())
        {
            var head = avatar.CharacterView.GetTransform(Bone.Head)!.Position;
            var top = avatar.CharacterView.GetTopOfHeadwear() ?? head.Y;
            var lower = OnFrame(head with { Y = head.Y - NeckBelow });
            var upper = OnFrame(head with { Y = top });
            min = Vector2.Min(min, lower - new Vector2(HairAside, 0));
            max = Vector2.Max(max, upper + new Vector2(HairAside, 0));
        }
        return Between(min, max);

        Vector2 OnFrame(Vector3 point)
        {
            var local = Vector3.Transform(point, Owner.WorldToLocal);
            return Vector3.Lerp(eye, local, eye.Z / (eye.Z - local.Z)).AsVector2();
        }
    }

    private void Show(Rect picture)
    {
        var middle = picture.Center;
        var outside = picture.Size + new Vector2(2 * Border, Border + Paper);
        var usualOutside = Usual.Size + new Vector2(2 * Border, Border + Paper);
        var stretch = outside / usualOutside;
        var middleOfSides = middle.Y + (Border - Paper) / 2;
        Put(_left, new(picture.X - Border / 2, middleOfSides), new(1, stretch.Y));
        Put(_right, new(picture.Max.X + Border / 2, middleOfSides), new(1, stretch.Y));
        Put(_top, new(middle.X, picture.Max.Y + Border / 2), new(stretch.X, 1));
        Put(_bottom, new(middle.X, picture.Y - Paper / 2), new(stretch.X, 1));
        Move(_heart, new Vector2(picture.X - _shown.X, picture.Max.Y - _shown.Max.Y));
        Move(_star, new Vector2(picture.Max.X - _shown.Max.X, picture.Y - _shown.Y));
        Move(_board, new Vector2(middle.X - _shown.Center.X, picture.Y - _shown.Y));
        _shown = picture;
    }

    private static void Put(SceneObject bar, Vector2 position, Vector2 stretch)
    {
        bar.LocalPosition = new Vector3(position, bar.LocalPosition.Z);
        bar.LocalScale = new Vector3(stretch, 1);
    }

    private static void Move(SceneObject piece, Vector2 way) => piece.LocalPosition += new Vector3(way, 0);
}
