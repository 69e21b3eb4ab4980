using Engine;

namespace Tesmira.Features;

public sealed class AvatarBackgroundTests
{
    private static readonly Color StageColor = new(0.9f, 0.9f, 1);

    [Fact]
    public void The_background_of_one_place_is_on_show_and_the_stage_comes_back_after_it()
    {
        using var user = new SignedInUser();
        var camera = new SceneObject("Camera").Add<Camera>();
        (camera.Main, camera.Background) = (true, StageColor);
        var container = new Container();
        container.Bind<AvatarService>().Single();
        var background = container.Add<AvatarBackground>(new SceneObject("Background"));
        var light = App.Graphics.LightColor;

        user.App.Finish(
            background.ReloadAsync(
                AvatarType.Local,
                [Worn(179, "Bg0001_Mono0001", Slot.Background, "#ff0000"), Worn(1264, "Fl0001_Mono0001", Slot.Floor, "#00ff00")],
                default
            )
        );
        user.App.Finish(background.ReloadAsync(AvatarType.Remote0, [Worn(1658, "Bg9999_PartyParrot", Slot.Background, "")], default));
        Assert.Equal(new Color(1, 0, 0), camera.Background);
        Assert.Equal("#00FF00", ColorUtil.ToHex(background.Owner.GetBelow<SpriteRenderer>()!.Color));
        Assert.Null(background.Owner.GetBelow<PartyParroter>());

        background.SetTarget(AvatarType.Remote0);
        user.App.Finish(App.Frame.Until(() => background.Owner.GetBelow<PartyParroter>() != null));
        Assert.Null(background.Owner.Find("Fl0001_Mono0001_Floor"));
        Assert.NotEqual(light, App.Graphics.LightColor);
        Assert.Equal(StageColor, camera.Background);
        Assert.True(container.Resolve<AvatarService>().Remote0BackgroundConstructed.CurrentValue);

        background.Clear(AvatarType.Remote0);
        user.App.Frames(2);
        Assert.Empty(background.Owner.Children);
        Assert.Equal(light, App.Graphics.LightColor);
    }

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
