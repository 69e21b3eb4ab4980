namespace Tesmira.Features;

/// <summary>
/// A firework bursts whole in the upper part of the picture, behind the heads, wherever this device's camera stands. It is nearly flat: no spark
/// flies past a face or into the wall behind.
/// </summary>
public sealed class FireworkGift : GiftBehaviour
{
    /// <summary>Size of all that bursts in the largest firework, in metres of its template.</summary>
    private const float FullWidth = 2.2f;
    private const float FullHeight = 1.85f;

    /// <summary>How much of the picture's width and height that takes at most.</summary>
    private const float WidthInPicture = 0.94f;
    private const float HeightInPicture = 0.58f;

    /// <summary>Height of its root in the picture, from the lower edge. It bursts mostly above.</summary>
    private const float RootInPicture = 0.66f;

    private const float Depth = 0.15f;
    private const float DistanceBehindHead = 0.5f;

    /// <summary>Metres from a camera that doesn't show the owner.</summary>
    private const float DistanceWithoutOwner = 3;

    /// <summary>How far from the middle it bursts, in metres of its template: on the right from the first spawn slot, on the left from the second.</summary>
    [Authored]
    private readonly float _aside;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    /// <summary>After the cameras.</summary>
    protected override int LateOrder => 50;

    protected override void OnLate()
    {
        if (Gift == null || _mainCameraService.GetMainCamera() is not { } camera)
            return;
        var screen = camera.PixelSize;
        var distance = DistanceTo(camera, screen);
        var center = camera.ToWorld(new Vector3(screen.X / 2, screen.Y * RootInPicture, distance));
        var right = camera.ToWorld(new Vector3(screen.X / 2 + 1, screen.Y * RootInPicture, distance)) - center;
        var pixels = Math.Min(screen.X * WidthInPicture / FullWidth, screen.Y * HeightInPicture / FullHeight);
        var scale = pixels * right.Length();
        var side = Gift.SpawnPositionStatus == 0 ? 1 : -1;
        Owner.Position = center + Vector3.Normalize(right) * side * _aside * scale;
        Owner.Rotation = camera.Owner.Rotation;
        Owner.LocalScale = new Vector3(scale, scale, scale * Depth);
    }

    private float DistanceTo(Camera camera, Vector2 screen)
    {
        // Without a body while the owner dresses.
        if (Gift.Target == null || Gift.Target.CharacterView?.GetTransform("Head") is not { } head)
            return DistanceWithoutOwner;
        var place = camera.ToScreen(head.Position);
        var isInPicture = place.Z > 0 && place.X > 0 && place.X < screen.X && place.Y > 0 && place.Y < screen.Y;
        return isInPicture ? place.Z + DistanceBehindHead : DistanceWithoutOwner;
    }
}
