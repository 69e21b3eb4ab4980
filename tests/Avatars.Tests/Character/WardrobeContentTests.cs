/*
 * Checks real wardrobe content by loading it in a dressing room: the heel angle of shoes on both
 * bodies and the layer of the whole-body emotes. xUnit creates the class anew for each case, so
 * each has its own room.
 */
using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>The items whose parameter files only the program can read.</summary>
public sealed class WardrobeContentTests : IDisposable
{
    private readonly DressingRoom _room = new();

    public void Dispose() => _room.Dispose();

    [Theory]
    [InlineData("F001")]
    [InlineData("M001")]
    public void Heels_tilt_the_feet(string body)
    {
        using var dressed = _room.Dress(DressingRoom.Look(body, "Sh0006"))!;
        Assert.InRange(HeelSoleParameter.GetHeelAngle(dressed.CharacterView!.GetTransform(Bone.LeftFoot)), 10, 30);
    }

    [Fact]
    public void Whole_emotes_move_the_full_body()
    {
        using var unLoader = new AssetBundleMemoryUnLoader();
        for (var id = 1; id <= 4; id++)
        {
            var emote = _room.App.Finish(MyResources.LoadWholeEmoteAnimationAsync(id, unLoader, default));
            // The nested Single calls also require exactly one entry with one animation for each
            // of the four emotes.
            Assert.Equal(AvatarAnimationLayer.FullBody, Assert.Single(Assert.Single(emote!.Entries).Animations.Animations).TargetLayer);
        }
    }
}
