/*
 * Checks how a line of sixteen numbers becomes head data. TrackingData.Parse gives null for a line
 * it cannot use, and AvatarDataConverter turns a parsed record into blend shapes, angles and a
 * position. The last test feeds lines to one AndroidTrackingParser frame by frame; its state
 * carries over from each Show call to the next, so the order of the steps matters.
 */
namespace Tesmira.Features;

public sealed class HostRecordTests
{
    [Theory]
    [InlineData("0 0 0 1 1 0 0 20 0 0 0 0 0 20 0 0", 0, 0, -20, 0)] // eyes that look ahead weigh nothing, not -3
    [InlineData("0 0 0 1 1 0 -10 20 0 3.5 0 3.5 0 20 0 0", 0.5f, 0, -20, 14)]
    [InlineData("0 0 0 1 1 0 10 -20 0 -9 0 -9 0 20 0 0", 0, 0.7f, 20, -13)]
    [InlineData("0 0 0 1 1 0 0 5 0 9 0 9 0 5 0 0", 0, 0, -5, 0)] // only a turned head looks aside
    public void A_host_record_is_converted_to_head_data(string record, float lookIn, float lookOut, float turn, float nod)
    {
        var head = AvatarDataConverter.Convert(TrackingData.Parse(record)!.Value);
        var weights = head.BlendShape.ToDictionary();

        Assert.Equal((lookIn, lookOut), (weights[BlendShapeLocation.EyeLookInLeft], weights[BlendShapeLocation.EyeLookOutLeft]));
        Assert.All(weights.Values, weight => Assert.InRange(weight, 0, 1));
        // The turn is the eighth number with its sign flipped: 20 in the record becomes -20 here.
        Assert.Equal((new Vector3(turn, nod, 90), new Vector3(0, 0, 0.5f)), (head.Euler, head.Position));
    }

    [Theory]
    [InlineData("")]
    [InlineData("1 2 3")]
    [InlineData("0 0 0 1 1 0 0 0 0 0 0 0 0 0 0 NaN")]
    [InlineData("0 0 0 1 1 0 0 0 0 0 0 0 0 0 0 0 0")]
    public void An_invalid_host_record_is_dropped(string text) => Assert.Null(TrackingData.Parse(text));

    [Fact]
    public void The_head_glides_to_the_newest_record_and_only_a_held_wink_counts()
    {
        using var app = TestApp.Start();
        var parser = new AndroidTrackingParser();
        Assert.Null(Show(frames: 4, x: 0));
        for (var x = 1; x <= 10; x++)
            Show(frames: 6, x);
        Assert.InRange(Show(frames: 5, x: 20)!.Value.Position.X, 11, 18);
        Assert.Equal(20, Show(frames: 10, x: 20)!.Value.Position.X);

        // Twenty frames at 0.4 leave the left eye open, forty close it, and a head turned by 16
        // opens it again within eight.
        Assert.Equal(Vector2.One, Wink(frames: 20, turn: 0));
        Assert.Equal(Vector2.UnitY, Wink(frames: 20, turn: 0));
        Assert.Equal(Vector2.One, Wink(frames: 8, turn: 16));

        // ToList runs each frame in turn; asking LINQ for the last element alone could skip the
        // earlier ones.
        Vector2 Wink(int frames, int turn) => Enumerable.Range(0, frames).Select(x => Show(1, x, left: "0.4", turn)).ToList()[^1]!.Value.Eyes;

        TrackingData? Show(int frames, int x, string left = "1", int turn = 0)
        {
            TrackingData? shown = null;
            for (var frame = 0; frame < frames; frame++)
            {
                app.Frames();
                shown = parser.GenerateEachFrameTrackingData($"{x} 0 0 {left} 1 0 0 0 0 0 0 0 0 {turn} 0 0");
            }
            return shown;
        }
    }
}
