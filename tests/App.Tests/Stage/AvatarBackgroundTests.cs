/*
 * Loads backgrounds and floors into one AvatarBackground beside one main camera, and reads the
 * outcome from the camera's colour, the floor's shader values and the global light. Worn makes the
 * parts, Stage sets up the scene, and ReloadAsync fills the place of one avatar, while SetTarget
 * picks the place that is shown. Some changes arrive only in later frames, so the tests run frames
 * or wait for a condition before they look.
 */
using Engine;

namespace Tesmira.Features;

public sealed class AvatarBackgroundTests
{
    [Fact]
    public void The_background_colour_is_restored_after_a_world()
    {
        using var view = TestView.SignIn();
        var (background, camera) = Stage(view);
        view.App.Finish(background.ReloadAsync(AvatarType.Local, [Worn(179, "Bg0001_Mono0001", Slot.Background, "#ff0000")], default));
        background.SetVisibility(false); // a world begins, and then puts its camera in the place of the stage's
        var world = new SceneObject("World").Add<Camera>();
        world.Main = true;
        // The stage's camera is off and the world's is the main one when the background becomes
        // visible again. The red must still reach the stage's camera, not the one about to be
        // destroyed.
        camera.Enabled = false;
        background.SetVisibility(true); // its avatars end before its camera
        camera.Enabled = true;
        world.Owner.Destroy();
        Assert.Equal(new Color(1, 0, 0), camera.Background);
    }

    [Fact]
    public void Only_the_selected_avatars_background_is_shown_and_the_default_is_white()
    {
        using var view = TestView.SignIn();
        var (background, camera) = Stage(view);
        view.Get<LightColorService>().ResetLightColor();

        // Local is shown without a call of SetTarget. The load for Remote0 that follows must
        // therefore change neither the colours nor the objects on stage.
        Show(AvatarType.Local, Worn(179, "Bg0001_Mono0001", Slot.Background, "#ff0000"), Worn(1264, "Fl0001_Mono0001", Slot.Floor, "#00ff00"));
        Show(AvatarType.Remote0, Worn(1658, "Bg9999_PartyParrot", Slot.Background, ""));
        Assert.Equal((new Color(1, 0, 0), new Color(0, 1, 0)), (camera.Background, Surface(background).GetColor("_Color")));
        Assert.Null(background.Owner.GetBelow<PartyParroter>());
        background.SetVisibility(false);
        Assert.Equal(Color.White, camera.Background);
        background.SetVisibility(true);

        // A colour that was saved with a painted floor does not tint it.
        Show(AvatarType.Local, Worn(52010, "Fl0002_Oak", Slot.Floor, "#00ff00"));
        Assert.NotEqual(new Color(0, 1, 0), Surface(background).GetColor("_Color"));
        Assert.Equal(Color.White, camera.Background);

        background.SetTarget(AvatarType.Remote0);
        // Remote0 was loaded while another place was shown, so its objects are built only now,
        // from the parts it was given before.
        view.App.Finish(App.Frame.Until(() => view.Get<AvatarService>().Remote0BackgroundConstructed.CurrentValue));
        view.App.Frames(2);
        Assert.Null(background.Owner.Find("Fl0002_Oak_Floor"));
        // The party background brings its own light. The checks below need it to differ from
        // white, or they could not tell whether it was taken back.
        Assert.NotEqual(Color.White, App.Graphics.LightColor);

        // Whoever comes from a party into a room stands in the room's light.
        var evening = new Color(1, 0.9f, 0.8f);
        view.Get<LightColorService>().UpdateGlobalLightColor(evening);
        // Hiding the background must leave the light to whoever set it last, here the evening
        // colour, and not put back white.
        background.SetVisibility(false);
        Assert.Equal(evening, App.Graphics.LightColor);
        view.Get<LightColorService>().ResetLightColor();
        background.SetVisibility(true);

        // It stays until another is known: after a game the same avatar comes back.
        background.Clear(AvatarType.Remote0);
        // Nothing has been loaded for Remote1, so the objects of the former target remain instead
        // of an empty stage.
        background.SetTarget(AvatarType.Remote1);
        view.App.Frames(2);
        Assert.NotEmpty(background.Owner.Children);
        // No new ReloadAsync is needed: the parts given for Local are still known, and its white
        // light comes back with them.
        background.SetTarget(AvatarType.Local);
        view.App.Finish(App.Frame.Until(() => background.Owner.Find("Fl0002_Oak_Floor") != null));
        Assert.Equal(Color.White, App.Graphics.LightColor);

        void Show(AvatarType place, params Part[] parts) => view.App.Finish(background.ReloadAsync(place, parts, default));
    }

    [Fact]
    public void A_floor_shows_the_texture_of_its_colour_or_the_image_of_its_maker()
    {
        using var view = TestView.SignIn();
        var (background, _) = Stage(view);
        var oak = Worn(52010, "Fl0002_Oak", Slot.Floor, "");
        Assert.Contains("Oak0002", Show(oak with { Texture = "0002" }).Name);
        // There is no oak texture 0009, so the floor falls back to 0001.
        Assert.Contains("Oak0001", Show(oak with { Texture = "0009" }).Name);

        var image = Show(
            oak with
            {
                IsCreator = true,
                VariantParams = [new() { Type = "MainTex", Values = ["any"] }, new() { Type = "TilingX", Values = ["3"] }],
            }
        );
        // Only TilingX is given, as 3, so the vertical tiling keeps its default of 1.
        Assert.Equal((1, new Vector4(3, 1, 0, 0)), (image.Width, Surface(background).GetVector("_MainTex_ST")));
        // A zero leaves that direction as it was: (3, 1) with 0 and 5 becomes (3, 5).
        background.UpdateCreatorTilingXY(oak.PartsSetId, 0, 5);
        Assert.Equal(new Vector4(3, 5, 0, 0), Surface(background).GetVector("_MainTex_ST"));
        Show(oak);
        // The background owns the image it has fetched and must destroy it when another floor
        // takes its place, or each change would leak a texture.
        Assert.False(image.Alive);

        Texture Show(Part floor)
        {
            view.App.Finish(background.ReloadAsync(AvatarType.Local, [floor], default));
            view.App.Frames(2);
            return Surface(background).GetTexture("_MainTex")!;
        }
    }

    [Fact]
    public void A_background_that_fails_to_load_is_retried_until_that_of_another_user_is_shown()
    {
        using var view = TestView.SignIn();
        var (background, camera) = Stage(view);
        var painted = Worn(52010, "Fl0002_Oak", Slot.Floor, "") with
        {
            IsCreator = true,
            VariantParams = [new() { Type = "MainTex", Values = ["daisies"] }],
        };
        view.Servers.Command("fault creator/avatar=500");
        view.App.Finish(background.ReloadAsync(AvatarType.Local, [painted, Worn(179, "Bg0001_Mono0001", Slot.Background, "#ff0000")], default));
        // The load ends in spite of the failure, with a texture one pixel wide on the floor. A
        // greater width later shows that the real image has come without another call.
        Assert.Equal(1, background.FloorSurface!.GetTexture("_MainTex")!.Width);
        view.Servers.Command("well");
        view.App.Finish(App.Frame.Until(() => background.FloorSurface!.GetTexture("_MainTex")!.Width > 1), withinSeconds: 90);

        Assert.Equal(new Color(1, 0, 0), camera.Background);
        background.SetTarget(AvatarType.Remote0);
        view.App.Finish(background.ReloadAsync(AvatarType.Remote0, [], default));
        // An empty list of parts means the default: white and no floor. The painted floor of the
        // former target must not remain.
        Assert.Equal((Color.White, null), (camera.Background, background.FloorSurface));
    }

    private static (AvatarBackground, Camera) Stage(TestView view)
    {
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Main = true;
        return (view.Get<Container>().Add<AvatarBackground>(new SceneObject("Background")), camera);
    }

    /// <summary>
    /// FloorSurface is null while no floor is shown, so call this only after a floor has loaded.
    /// </summary>
    private static ShaderValues Surface(AvatarBackground background) => background.FloorSurface!;

    /// <summary>
    /// The slot is added to the name, so Fl0002_Oak becomes Fl0002_Oak_Floor, the name under which
    /// the tests find the object on stage.
    /// </summary>
    private static Part Worn(int id, string name, string slot, string color) =>
        new()
        {
            Id = id,
            Name = $"{name}_{slot}",
            Slot = slot,
            Texture = "0001",
            Color1 = color,
        };
}
