/*
 * Loads example models from the bundles into an app without a first scene and checks what the
 * engine makes of them: moving parts, placed locators, and meshes with a picture that changes.
 */
using System.Numerics;
using Tesmira.Core;

namespace Tesmira.Workshop;

/// <summary>The example things, as the engine gets them from their bundles.</summary>
public class ThingTests
{
    private const string Models = "Assets/Tesmira/AssetBundle/MultiGames/Vodo/Models/";

    [Fact]
    public void A_fish_moves_its_tail_and_its_fins_in_mirror_image()
    {
        using var app = Start();
        var fish = App.Assets.Load<ObjectTemplate>(Models + "Bream.model")!.Create();
        var tail = new List<float>();
        var fins = new List<float>();
        // Longer than the clip, which must loop.
        for (var step = 0; step < 30; step++)
        {
            app.Seconds(0.1f);
            tail.Add(fish.Find("Spine4")!.Position.X);
            fins.Add(fish.Find("Fin")!.LocalRotation.Y);
            Assert.Equal(-fins[^1], fish.Find("Fin2")!.LocalRotation.Y, 0.001f);
        }
        // Samples 15 to 29 only, taken from 1.6 seconds on: a clip that had stopped after one run
        // would leave the tail on one side.
        Assert.True(tail[15..].Min() < -0.02f && tail[15..].Max() > 0.02f);
        Assert.True(fins.Max() - fins.Min() is > 0.2f and < 0.4f);
    }

    [Fact]
    public void Locators_stand_and_face_as_they_were_written()
    {
        using var app = Start();
        var seat = App.Assets.Load<ObjectTemplate>(Models + "Boat.model")!.Root.Find("Seat")!;
        Assert.True(Vector3.Distance(new(0.45f, 0.35f, -1.55f), seat.Position) < 0.001f);
        Assert.True(Vector3.Distance(Vector3.UnitX, seat.Forward) < 0.001f);
    }

    [Fact]
    public void The_quay_is_three_meshes_and_its_water_moves()
    {
        using var app = Start();
        app.Finish(AssetViewer.ShowAsync("Assets/Tesmira/AssetBundle/MultiGames/Vodo/Models/Quay.model"));
        // Counted over the whole scene, so a renderer from anywhere else would fail this too.
        Assert.Equal(3, App.Scene.GetAll<Renderer>().Count());
        app.Frames();
        var before = Water();
        app.Seconds(1);
        // A screen 1000 wide gives 400,000 bytes, of which more than 20,000 must differ by over 4.
        // Slighter differences do not count as movement.
        Assert.True(before.Zip(Water()).Count(pair => Math.Abs(pair.First - pair.Second) > 4) > before.Length / 20);

        // The lowest rows of the picture.
        byte[] Water() => app.Picture().Pixels[..(App.Screen.Width * 4 * 100)].ToArray();
    }

    private static TestApp Start() => TestApp.Start(ProgramOptions.Read([]).ForApp().WithAllBundles() with { FirstScene = null, DataFolder = "" });
}
