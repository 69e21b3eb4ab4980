namespace Tesmira.Features;

/// <summary>
/// A firework bursts in the upper part of the picture, wherever this device's camera stands: on the stage behind everybody, in a room or a world close
/// behind the owner, since friends may stand before another wall. It is nearly flat: no spark flies past the owner's face or into the wall behind.
/// </summary>
public sealed class FireworkGift : GiftBehaviour
{
    /// <summary>What is whole in every window, in metres of the templates. Only a show of many shells reaches beyond.</summary>
    private const float FullWidth = 2.2f;
    private const float FullHeight = 1.85f;

    /// <summary>How much of the picture's width and height that takes at most.</summary>
    private const float WidthInPicture = 0.94f;
    private const float HeightInPicture = 0.58f;

    /// <summary>Height of its root in the picture, from the lower edge. It bursts mostly above.</summary>
    private const float RootInPicture = 0.66f;

    private const float Depth = 0.15f;

    /// <summary>Before a scroll that hangs behind people, and before the wall at which a seat may stand.</summary>
    private const float DistanceBehindHead = 0.2f;

    /// <summary>Metres from a camera that shows nobody.</summary>
    private const float DistanceWithoutPeople = 3;

    /// <summary>Whoever is farther away, as in a park, may be behind it.</summary>
    private const float MaxDistance = 8;

    /// <summary>How far from the middle it bursts, in metres of its template: on the right from the first spawn slot, on the left from the second.</summary>
    [Authored]
    private readonly float _aside;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    /// <summary>After the cameras.</summary>
    protected override int LateOrder => 50;

    /// <summary>When a photo that has hidden it is taken, it goes on. Its life is too short for a new beginning.</summary>
    protected override void OnStart()
    {
        foreach (var sparks in Owner.GetAllBelow<ParticleSystem>())
            sparks.PlayOnEnable = false;
    }

    protected override void OnEnable()
    {
        if (Gift != null)
            Owner.Get<AudioSource>()?.Position = Gift.ElapsedTime;
    }

    protected override void OnLate()
    {
        if (Gift == null || _mainCameraService.GetMainCamera() is not { } camera)
            return;
        var screen = camera.PixelSize;
        var pixels = Math.Min(screen.X * WidthInPicture / FullWidth, screen.Y * HeightInPicture / FullHeight);
        var owner = Gift.IsInWorld ? FarthestPerson(camera, screen, Gift.Target) : null;
        var farthest = owner ?? FarthestPerson(camera, screen);
        var distance = farthest is { Z: var depth } ? depth + DistanceBehindHead : DistanceWithoutPeople;
        var margin = pixels * FullWidth / 2;
        // A show fills the whole picture.
        var isOverOwner = Owner.Get<Nightfall>() == null;
        var middle = isOverOwner && owner is { X: var x } ? Math.Clamp(x, margin, screen.X - margin) : screen.X / 2;
        var center = camera.ToWorld(new Vector3(middle, screen.Y * RootInPicture, distance));
        var right = camera.ToWorld(new Vector3(middle + 1, screen.Y * RootInPicture, distance)) - center;
        var scale = pixels * right.Length();
        var side = Gift.SpawnPositionStatus == 0 ? 1 : -1;
        Owner.Position = center + Vector3.Normalize(right) * side * _aside * scale;
        Owner.Rotation = camera.Owner.Rotation;
        Owner.LocalScale = new Vector3(scale, scale, scale * Depth);
    }

    /// <param name="only">Null for anybody.</param>
    /// <returns>Where they stand from left to right in the picture, and how far away; null if nobody is there behind whom it could burst.</returns>
    private static Vector3? FarthestPerson(Camera camera, Vector2 screen, AvatarModerator? only = null)
    {
        Vector3? farthest = null;
        foreach (var avatar in App.Scene.GetAll<AvatarModerator>())
        {
            // Without a body while its user dresses.
            if ((only != null && avatar != only) || !avatar.Loader.IsVisible || avatar.CharacterView?.GetTransform(Bone.Head) is not { } head)
                continue;
            var place = camera.ToScreen(head.Position);
            var isInPicture = place.Z is > 0 and < MaxDistance && place.X > 0 && place.X < screen.X && place.Y > 0 && place.Y < screen.Y;
            if (isInPicture && (camera.VisibleLayers & 1u << head.Layer) != 0 && !(place.Z < farthest?.Z))
                farthest = place with { X = camera.ToScreen(avatar.Owner.Position with { Y = head.Position.Y }).X };
        }
        return farthest;
    }
}
