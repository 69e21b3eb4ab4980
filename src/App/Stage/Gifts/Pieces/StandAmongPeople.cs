using static Tesmira.Features.PeopleAroundOwner;
using static Tesmira.Features.StandSurroundings;

namespace Tesmira.Features;

/// <summary>Whom a stand in a room or another world hides.</summary>
public sealed class StandAmongPeople(MainCameraService cameras, PeopleAroundOwner people, RoomService roomService)
{
    /// <summary>So much more room than its own, in metres, does a stand have where there is some: people sway.</summary>
    public const float RoomToSway = 0.08f;

    /// <summary>From the joint of a head to the edge of its face, and down to the chin.</summary>
    private const float HalfFace = 0.1f;
    private const float BelowHead = 0.1f;

    /// <summary>Half as wide as a person whose arms hang down.</summary>
    private const float HalfBody = 0.27f;

    /// <summary>What the title and the buttons take at the upper edge, and the stick with what is above it at the lower one: parts of the picture's height.</summary>
    private const float HeightOfTitle = 0.19f;
    private const float HeightOfStick = 0.35f;

    /// <summary>Guests see the same place from a little farther aside: a part of the picture's width that stays free there.</summary>
    private const float Margin = 0.03f;

    /// <summary>What is nearer to the camera than this, and than this part of the way to the nearest person, is in the way.</summary>
    private const float Foreground = 3;
    private const float BeforePeople = 0.8f;

    /// <summary>The same while nobody is in the picture.</summary>
    private const float ForegroundAlone = 1.5f;

    /// <summary>So far may a new stand be from the owner. Who is farther behind it is small, and seen beside it.</summary>
    private const float MaxDistance = 2.5f;

    /// <summary>Cameras that show several people see a face from up to so far aside: a part of the distance.</summary>
    private const float SideView = 0.3f;

    public static bool IsWith(AvatarModerator owner, Vector3 stand) => Vector3.Distance(HeadOf(owner), MiddleOf(stand)) < MaxDistance;

    /// <summary>Whether a stand there would be before one of these bodies in the picture.</summary>
    public static bool Hides(Vector3 stand, IEnumerable<(Rect Area, float Distance)> bodies, Camera camera)
    {
        var flowers = AreaOf(stand, HeightOfFlowers, 0, camera);
        var distance = camera.ToScreen(stand).Z;
        return bodies.Any(part => part.Distance - distance is > 0 and < MaxDistance && part.Area.Overlaps(flowers));
    }

    public static bool IsNameInPicture(Vector3 stand, Camera camera)
    {
        var size = camera.PixelSize;
        var picture = new Rect(Margin * size.X, HeightOfStick * size.Y, (1 - 2 * Margin) * size.X, (1 - HeightOfTitle - HeightOfStick) * size.Y);
        var name = AreaOf(stand, HalfHeight, 0, camera);
        return picture.Contains(name.Min) && picture.Contains(name.Max) && camera.ToScreen(stand).Z > 0;
    }

    public static IEnumerable<(Rect Area, float Distance)> AreasOf(AvatarModerator person, Camera camera)
    {
        var head = HeadOf(person);
        var distance = camera.ToScreen(head).Z;
        if (distance <= 0)
            yield break;
        var chin = head - BelowHead * Vector3.UnitY;
        var top = person.CharacterView.GetTopOfHeadwear() ?? head.Y + HalfHead;
        yield return (AreaOf(chin, head with { Y = top }, HalfHead, camera), distance);
        yield return (AreaOf(FeetOf(person) with { X = head.X, Z = head.Z }, chin, HalfBody, camera), distance);
    }

    /// <param name="below">How far below the middle of the name it ends.</param>
    public static Rect AreaOf(Vector3 stand, float below, float spare, Camera camera)
    {
        var name = stand + HeightOfName * Vector3.UnitY;
        return AreaOf(name - below * Vector3.UnitY, name + HalfHeight * Vector3.UnitY, HalfWidth + spare, camera);
    }

    /// <summary>Whether it would stand large in this device's picture, nearer than anybody in it. The owner, for whom it is behind people, may look from elsewhere.</summary>
    /// <param name="wasSoBefore">Then it takes a little more distance to end, or it would flicker while people sway.</param>
    public bool IsBeforeCamera(Vector3 stand, bool wasSoBefore)
    {
        // In first person it may be as near as everything else.
        if (cameras.GetMainCamera() is not { } camera || people.All.Any(static person => !person.Loader.IsVisible))
            return false;
        var distance = camera.ToScreen(stand + HeightOfName * Vector3.UnitY).Z / (wasSoBefore ? 1.1f : 1);
        if (distance > Foreground)
            return false;
        var heads = people.All.Select(person => camera.ToScreen(HeadOf(person))).Where(camera.IsInPicture).ToList();
        return heads.Count == 0 ? distance < ForegroundAlone : heads.TrueForAll(head => distance < BeforePeople * head.Z);
    }

    /// <summary>Whether it is before somebody's face in this device's picture.</summary>
    public bool HidesFace(Vector3 stand) =>
        cameras.GetMainCamera() is { } camera
        && Hides(
            stand,
            from person in people.All
            where person.Loader.IsVisible
            let head = HeadOf(person)
            let distance = camera.ToScreen(head).Z
            where distance > 0
            select (AreaOf(head - BelowHead * Vector3.UnitY, head + HalfFace * Vector3.UnitY, HalfFace, camera), distance),
            camera
        );

    /// <summary>In a room, each guest and viewer has a camera of their own, which looks at faces from the front. A stand there would hide somebody from them.</summary>
    public bool IsBeforeFace(Vector3 stand) => people.All.Any(person => IsBeforeFace(stand, person));

    private static Rect AreaOf(Vector3 bottom, Vector3 top, float halfWidth, Camera camera)
    {
        var side = halfWidth * camera.Owner.Right;
        var left = camera.ToScreen(bottom - side);
        var right = camera.ToScreen(bottom + side);
        return new Rect(left.X, left.Y, right.X - left.X, camera.ToScreen(top).Y - left.Y);
    }

    private bool IsBeforeFace(Vector3 stand, AvatarModerator person)
    {
        var way = (stand - HeadOf(person)) with { Y = 0 };
        var before = Vector3.Dot(way, person.Owner.Forward);
        var aside = Math.Abs(Vector3.Dot(way, person.Owner.Right));
        return roomService.IsRunningInLive.CurrentValue
            && person.Loader.IsVisible
            && before is > 0 and < MaxDistance
            && aside < HalfWidth + HalfHead + SideView * before;
    }
}
