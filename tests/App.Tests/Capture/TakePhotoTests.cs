/*
 * Takes photos of a test avatar and judges them by their pixels: the columns that are not fully
 * transparent give the figure's width, the mean of the first channel its redness. The tests
 * compare these numbers between photos instead of using stored pictures. They cover poses, a
 * hidden avatar, the window's shape and the light.
 */
using Engine;

namespace Tesmira.Features;

public sealed class TakePhotoTests
{
    [Fact]
    public void A_photo_shows_the_avatar_in_the_chosen_pose_and_leaves_it_unchanged()
    {
        using var stage = new TestStage();
        var avatar = stage.Avatar;
        stage.App.Finish(avatar.ReloadAvatarDirectAsync(TestStage.LookOf(Original.F001), default));
        stage.App.Seconds(0.2f);
        var body = avatar.CharacterView!.Transform;
        body.SetLayerRecursively(LayerValue.HostAvatarLayer); // as on the common stage
        // ToArray notes the values now. A lazy query would read the bones only after the photos
        // and compare them with themselves.
        var before = body.SelfAndBelow().Select(bone => (bone, bone.LocalPosition, bone.LocalRotation)).ToArray();
        var arm = avatar.CharacterView.GetTransform("RightArm")!;

        var standing = WidthOf(Take(avatar, null));
        // The pose names one bone, keeps its position and sets its angles to zero. That must make
        // the figure at least five columns wider.
        var pose = new DevPoseParameter
        {
            Bones = ["RightArm"],
            LocalPositions = [arm.LocalPosition],
            LocalEulerAngles = [Vector3.Zero],
        };
        var pointing = WidthOf(Take(avatar, pose));
        avatar.SetVisibility(false); // as in a room, where another avatar takes its place
        var hidden = WidthOf(Take(avatar, null));

        Assert.InRange(standing, 10, 30);
        Assert.InRange(pointing, standing + 5, 60);
        // A hidden avatar gives a photo of the same width as before, and must still be hidden
        // after it.
        Assert.Equal((standing, false), (hidden, avatar.Loader.IsVisible));
        Assert.All(before, was => Assert.Equal((was.LocalPosition, was.LocalRotation), (was.bone.LocalPosition, was.bone.LocalRotation)));
    }

    [Fact]
    public void The_profile_photo_shows_what_the_viewfinder_does_in_a_window_of_any_shape()
    {
        using var stage = new TestStage();
        stage.Wear(Original.F001);
        // From four units in front, the half turn makes the camera look back at the avatar. The
        // clear background leaves only the figure for WidthOf to count.
        var camera = new SceneObject("Camera") { Position = new Vector3(0, 0.9f, 4), Angles = new Vector3(0, 180, 0) }.Add<Camera>();
        camera.Main = true;
        camera.FieldOfView = 30;
        camera.Clear = CameraClear.Color;
        camera.Background = Color.Clear;

        var narrow = WidthOf(TakeProfile(375));
        var wide = WidthOf(TakeProfile(1200));

        // Rules out an empty photo: two widths of 0 would pass the comparison below.
        Assert.InRange(narrow, 100, 900);
        // The avatar sways between the two.
        Assert.InRange(wide, narrow * 0.85f, narrow * 1.15f);

        ImageTexture TakeProfile(int width)
        {
            App.Screen.SetSize(width, 667);
            // The square stays in the middle of the window: its left edge is at 0 for a width of
            // 375 and at (1200 - 375) / 2 = 412.5 for 1200.
            var viewfinder = new Rect((width - 375) / 2f, 220, 375, 375);
            return stage.App.Finish(stage.View.Get<TakePhoto>().TakePhotoForProfileAsync(viewfinder, default))!;
        }
    }

    [Fact]
    public void A_party_background_tints_only_photos_that_show_it()
    {
        using var stage = new TestStage();
        stage.Wear(Original.F001);
        var usual = RednessOf(Take(stage.Avatar, null));
        // Blue light takes away red. A photo of the avatar alone may differ by no more than 1,
        // while one of everything must lose at least 3.
        Engine.App.Graphics.LightColor = new Color(0, 0, 1);
        Assert.Equal(usual, RednessOf(Take(stage.Avatar, null)), 1.0);
        Assert.InRange(RednessOf(Take(stage.Avatar, null, TakePhotoTarget.All)), 0, usual - 3);
    }

    /// <summary>
    /// A fixed camera and size make the numbers of two photos comparable.
    /// </summary>
    private static ImageTexture Take(AvatarModerator avatar, DevPoseParameter? pose, TakePhotoTarget target = TakePhotoTarget.Avatar)
    {
        var parameter = new PhotoParameter
        {
            PoseF = pose,
            CameraPosition = new Vector3(0, 0.9f, 4),
            ResolutionWidth = 64,
            ResolutionHeight = 64,
        };
        return TakePhoto.Take(avatar, parameter, default, resetAvatarRotation: true, target)!;
    }

    /// <summary>How many columns of the photo show something.</summary>
    private static int WidthOf(ImageTexture photo) =>
        Enumerable.Range(0, photo.Width).Count(x => Enumerable.Range(0, photo.Height).Any(y => photo.Pixels[(y * photo.Width + x) * 4 + 3] > 0));

    /// <summary>
    /// Each pixel has four bytes, with red first. Transparent pixels count in the mean too.
    /// </summary>
    private static double RednessOf(ImageTexture photo) => Enumerable.Range(0, photo.Width * photo.Height).Average(i => photo.Pixels[i * 4]);
}
