/*
 * Checks how CameraLines merges a view into the camera keys of a bundled timeline.
 */
namespace Tesmira.Workshop;

public sealed class CameraLinesTests
{
    private const string Catch = "content/bundled/MultiGames/Vodo/Prefabs/CutScenes/Catch.timeline.xml";

    /// <summary>
    /// 1.2 moves the key at 1.3, which keeps its time and easing; 1.8 adds one.
    /// </summary>
    [Theory]
    [InlineData(1.2, "0.5:0,-1.6,0 1.3:0,2,0:OutCubic 2.4:0,2.7,0")]
    [InlineData(1.8, "1.3:0,2.3,0:OutCubic 1.8:0,2,0 2.4:0,2.7,0")]
    public void A_view_changes_a_key_near_it_or_becomes_one(double time, string keys)
    {
        var (_, lines) = CameraLines.Make(Catch, "Leap", time, new Vector3(0, 2, 0), angles: null);
        Assert.Contains(keys, lines);
    }
}
