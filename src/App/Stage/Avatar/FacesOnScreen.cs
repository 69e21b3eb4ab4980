namespace Tesmira.Features;

/// <summary>Finds the faces that the user sees, on the stage, in a world or in a game.</summary>
public static class FacesOnScreen
{
    /// <summary>From the middle of a body to an elbow, in metres.</summary>
    public const float HalfBody = 0.28f;

    /// <summary>How far the middle of a face lies above the joint of the head, and the edge of its hair from there.</summary>
    private const float HeadToFace = 0.06f;
    private const float Radius = 0.18f;

    /// <summary>From the joint of the head to the tips of hats and ears.</summary>
    private const float AboveHead = 0.36f;

    /// <summary>How wide a body is, as a part of its height.</summary>
    private const float WidthOfHeight = 0.3f;

    /// <summary>Boxes in render pixels.</summary>
    /// <param name="withHats">Whether they reach up to the tips of hats and ears.</param>
    public static IEnumerable<Rect> Find(bool withHats = false) =>
        FindInScene(withHats).Concat(FindInCells(withHats).Select(static face => face.Area));

    /// <summary>From the forehead to the mouth, without the hair.</summary>
    public static IEnumerable<Rect> FindBare() => Find().Select(static face => WithoutHair(face));

    public static Rect WithoutHair(in Rect face) => new(face.X + face.Width / 4, face.Y + face.Height / 4, face.Width / 2, face.Height / 2);

    /// <summary>Those that no cell of a talk shows.</summary>
    /// <inheritdoc cref="Find"/>
    public static IEnumerable<Rect> FindInScene(bool withHats = false) =>
        (
            from avatar in FindAvatars()
            let camera = CameraOf(HeadOf(avatar)!)
            where camera != null
            select FaceIn(camera, avatar, withHats)
        ).OfType<Rect>();

    /// <summary>From hat to feet, of everybody in a world who is seen whole.</summary>
    /// <param name="onStageToo">Whether also of people on the stage, who fill the picture.</param>
    public static IEnumerable<Rect> FindBodies(bool onStageToo = false) =>
        Bodies().Where(body => body.Avatar.AvatarType == AvatarType.Other ? body.IsWhole : onStageToo).Select(static body => body.Area);

    /// <summary>Who is seen at the point. Of two, it is the one in front.</summary>
    public static AvatarModerator? FindAvatarAt(Vector2 point) =>
        Bodies().Where(body => body.Area.Contains(point)).OrderBy(static body => body.Distance).FirstOrDefault().Avatar;

    /// <summary>Null between two views.</summary>
    public static Camera? CameraOf(SceneObject head) =>
        App
            .Scene.GetAll<Camera>()
            .Where(camera => camera.Running && camera.Target == null && (camera.VisibleLayers & 1u << head.Layer) != 0)
            .MaxBy(static camera => camera.Depth);

    /// <summary>In a talk, each member's cell shows what a camera of their own films.</summary>
    public static IEnumerable<(TextureImage Cell, Rect Area)> FindInCells(bool withHats = false) =>
        from camera in App.Scene.GetAll<Camera>()
        where camera.Running && camera.Target != null
        from cell in App.Scene.GetAll<TextureImage>()
        where cell.Texture == camera.Target
        let area = cell.Owner.Rect.OnScreen()
        let scale = area.Size / camera.PixelSize
        from avatar in FindAvatars()
        where (camera.VisibleLayers & 1u << HeadOf(avatar)!.Layer) != 0
        let face = FaceIn(camera, avatar, withHats)
        where face is not null
        select (
            cell,
            new Rect(area.X + face.Value.X * scale.X, area.Y + face.Value.Y * scale.Y, face.Value.Width * scale.X, face.Value.Height * scale.Y)
        );

    /// <summary>Everybody who is shown. An empty position on the stage has an avatar, too.</summary>
    public static IEnumerable<AvatarModerator> FindAvatars() =>
        App.Scene.GetAll<AvatarModerator>().Where(static avatar => avatar.Loader.IsVisible && HeadOf(avatar) != null);

    private static SceneObject? HeadOf(AvatarModerator avatar) => avatar.CharacterView?.GetTransform(Bone.Head);

    /// <summary>Null if it is outside the camera's picture, or turned away.</summary>
    private static Rect? FaceIn(Camera camera, AvatarModerator avatar, bool withHats)
    {
        var head = HeadOf(avatar)!;
        var isTurnedHere = Vector3.Dot(avatar.Owner.Forward, camera.Owner.Position - head.Position) > 0;
        var middle = head.Position + HeadToFace * Vector3.UnitY;
        var point = camera.ToScreen(middle);
        var radius = Vector2.Distance(point.AsVector2(), camera.ToScreen(middle + Radius * camera.Owner.Up).AsVector2());
        if (!isTurnedHere || !camera.IsInPicture(point))
            return null;
        var top = withHats && avatar.CharacterView.GetTopOfHeadwear() is { } y ? camera.ToScreen(middle with { Y = y }).Y - point.Y : 0;
        return new Rect(point.X - radius, point.Y - radius, 2 * radius, radius + Math.Max(radius, top));
    }

    private static IEnumerable<(AvatarModerator Avatar, float Distance, bool IsWhole, Rect Area)> Bodies() =>
        from avatar in FindAvatars()
        let head = HeadOf(avatar)!
        let foot = avatar.CharacterView.GetTransform(Bone.LeftFoot)
        where foot != null
        let camera = CameraOf(head)
        where camera != null
        let top = camera.ToScreen(head.Position + AboveHead * Vector3.UnitY)
        let bottom = camera.ToScreen(foot.Position)
        where top.Z > 0 && bottom.Z > 0
        let width = (top.Y - bottom.Y) * WidthOfHeight
        let isWhole = camera.IsInPicture(top) && camera.IsInPicture(bottom)
        select (avatar, top.Z, isWhole, new Rect((top.X + bottom.X - width) / 2, bottom.Y, width, top.Y - bottom.Y));
}
