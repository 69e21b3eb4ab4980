/*
 * Plays a whole fish fight frame by frame, for a normal fish and a boss, and checks that the float
 * hanging on the fish never changes its movement abruptly.
 */
namespace Tesmira.Fishing;

public sealed class FishFightTests
{
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void In_a_fight_the_float_moves_without_a_jump(bool isBoss)
    {
        using var app = TestApp.Start(
            AppSetup.MakeOptions(typeof(FishMoveBehaviour).Assembly, typeof(SynchronizedTransform).Assembly).WithAllBundles()
        );
        var fish = Make("Fish/SmallFish/FS_SmallFish_N").Require<FishMoveBehaviour>();
        var buoy = Make("Float/Float_Player_R").Require<BuoyBehaviour>();
        fish.IsBoss = isBoss;
        fish.Owner.Position = new(-1, Defines.FishDepth, -3);
        buoy.Target = fish.Owner.Require<FishShadowModel>().EatPoint;
        app.Frames();

        var fight = fish.StartRampage(buoy.Pivot, new(-1, Defines.FishDepth, -1), new(-1, Defines.FishDepth, -4), count: 5, seed: 7);
        var position = buoy.Pivot.Position;
        var lastStep = Vector3.Zero;
        var jump = 0f;
        while (!fight.IsCompleted)
        {
            app.Frames();
            var step = buoy.Pivot.Position - position;
            // Compares successive steps, not positions, so fast but even movement is fine: steps
            // of 0.10 and 0.13 in one direction count as 0.03. The first step is compared with
            // rest.
            jump = Math.Max(jump, Vector3.Distance(step, lastStep));
            position = buoy.Pivot.Position;
            lastStep = step;
        }

        // The lower limit fails a float that did not move at all.
        Assert.InRange(jump, 0.001f, 0.12f);
    }

    private static SceneObject Make(string name) =>
        App.Assets.Load<ObjectTemplate>(MyResources.Root + "MultiGames/Vodo/Prefabs/" + name + ".prefab")!.Create();
}
