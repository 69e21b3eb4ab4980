namespace Tesmira.Features;

// In worlds and rooms, which have no table, a cloud carries the gift beside the owner. There it must not be in furniture, nor in what they hold.
public sealed partial class GiftController
{
    /// <summary>The height of the table, which belongs to people who stand.</summary>
    private const float CloudBelowChest = 0.08f;

    /// <summary>Of the ball that encloses the gift on its cloud.</summary>
    private const float CloudRadius = 0.13f;

    private const float GiftWidth = 0.15f;

    /// <summary>From a hand to the middle of the cloud: a teddy bear in it reaches farther than the hand.</summary>
    private const float HandClearance = 0.42f;
    private const float SecondsToGiveWay = 0.4f;
    private const uint Furniture = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldStageLayer;
    private static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(0.5);

    /// <summary>As seen by the owner: a factor for the way to the side, and a distance to be added towards the camera. The best first.</summary>
    private static readonly Vector2[] PlacesBesideOwner =
    [
        .. from aside in Enumerable.Range(1, 3)
        from further in (float[])[0, 0.25f]
        from side in (float[])[1, -1]
        select new Vector2(side * aside, further),
    ];

    [Authored]
    private readonly SceneObject? _ownCloud;

    /// <summary>Where it is, or is going to, beside the owner.</summary>
    private Vector3 _placeOnCloud;

    private void PutOnCloud(SceneObject cloud)
    {
        cloud.Active = true;
        if (FindBone("Spine1") is not { } chest)
            return;
        // The owner may sit.
        var middle = chest.Position - CloudBelowChest * Vector3.UnitY;
        var forward = Vector3.Transform(AvatarStage.Forward, _virtualAvatarStageRotation);
        var right = new Vector3(forward.Z, 0, -forward.X);
        var slot = Owner.Position - middle;
        var places = Array.ConvertAll(
            PlacesBesideOwner,
            place =>
                Vector3.Transform(
                    middle + place.X * Vector3.Dot(slot, right) * right + (Vector3.Dot(slot, forward) + place.Y) * forward,
                    Owner.Parent!.WorldToLocal
                )
        );
        _placeOnCloud = FindFree(places);
        Owner.LocalPosition = _placeOnCloud;
        if (IsViewer)
            return;
        // The owner may take something in hand later, or the view comes to rest only now. A hand that only passes is gone at the second look.
        Observable
            .Interval(LookInterval)
            .Select(_ => IsInHand(_placeOnCloud) || IsCutOff(_placeOnCloud))
            .Pairwise()
            .Where(static looks => looks is (true, true))
            .Subscribe(_ =>
            {
                _placeOnCloud = FindFree([_placeOnCloud, .. places]);
                Owner.MoveTo(_placeOnCloud, SecondsToGiveWay);
            })
            .AddTo(this);
    }

    /// <summary>If none is free, the place with the least in it. Of equal places the first.</summary>
    private Vector3 FindFree(Vector3[] places)
    {
        var inTheWay = new Collider[1];
        var others = Owner.Parent!.Children.Select(static gift => gift.Get<GiftController>()).Where(gift => gift != null && gift != this);
        var taken = others.Select(static gift => gift!._placeOnCloud).ToList();
        return places.MinBy(place =>
            (IsCutOff(place) ? 8 : 0)
            + (IsInHand(place) ? 4 : 0)
            + (taken.Exists(other => Vector3.Distance(other, place) < GiftWidth) ? 2 : 0)
            + App.Physics.Overlap(InScene(place) + CloudRadius * Vector3.UnitY, CloudRadius, inTheWay, Furniture)
        );
    }

    private bool IsCutOff(Vector3 place) =>
        _mainCameraService.ShowsGifts && _mainCameraService.GetMainCamera() is { } camera && !IsWhole(InScene(place), camera);

    /// <summary>Whether neither the left nor the right edge of the picture cuts off a cloud there.</summary>
    private static bool IsWhole(Vector3 place, Camera camera)
    {
        var side = CloudRadius * camera.Owner.Right;
        return IsInPicture(place - side) && IsInPicture(place + side);

        bool IsInPicture(Vector3 edge) => camera.ToScreen(edge) is { Z: > 0, X: > 0 } point && point.X < camera.PixelSize.X;
    }

    /// <summary>Whether the owner holds something there. Empty hands are free to be anywhere.</summary>
    private bool IsInHand(Vector3 place) =>
        Target != null
        && Target.Controller.Animation is { } animation
        && (
            (animation.IsPlayingAnimation(AvatarAnimationLayer.RightArm) && IsNear(Bone.RightHand, place))
            || (animation.IsPlayingAnimation(AvatarAnimationLayer.LeftArm) && IsNear(Bone.LeftHand, place))
        );

    private bool IsNear(string hand, Vector3 place) => FindBone(hand) is { } bone && Vector3.Distance(bone.Position, InScene(place)) < HandClearance;

    private Vector3 InScene(Vector3 place) => Vector3.Transform(place, Owner.Parent!.LocalToWorld);
}
