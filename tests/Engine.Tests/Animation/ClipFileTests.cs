using System.Xml.Linq;

namespace Engine.Tests;

public class ClipFileTests
{
    [Fact]
    public void Keys_are_joined_smoothly_and_never_overshoot()
    {
        var clip = Read("<Track object='Panel' member='CanvasGroup.Alpha' keys='0:0 0.1:0.9 0.4:1 1:0' />");
        var track = clip.Tracks[0];
        Assert.Equal(new TrackTarget("Panel", TrackKind.Member, "CanvasGroup.Alpha"), track.Target);

        var values = Enumerable.Range(0, 101).Select(i => track.At(track.Times.Find(i * 0.01f)).X).ToArray();
        Assert.Equal([0, 0.9f, 1, 0], [values[0], MathF.Round(values[10], 3), MathF.Round(values[40], 3), values[100]]);
        Assert.All(values, value => Assert.InRange(value, 0, 1.0001f));
        Assert.All(values.Zip(values.Skip(1)), pair => Assert.InRange(Math.Abs(pair.First - pair.Second), 0, 0.2f));
    }

    [Theory]
    [InlineData("")]
    [InlineData("blend='Linear'")]
    public void A_turn_takes_the_short_way(string blend)
    {
        var track = Read($"<Track member='Angles' keys='0:0,350,0 1:0,10,0' {blend} />").Tracks[0];
        Assert.Equal(0, track.At(track.Times.Find(0.5f)).AsQuaternion().AngleTo(Quaternion.Identity), 0.01f);
    }

    [Fact]
    public void Switches_hold_until_the_next_key()
    {
        var track = Read("<Track object='Hint' member='Active' keys='0:true 0.5:false' />").Tracks[0];
        Assert.Equal([1, 1, 0, 0], [.. new[] { 0, 0.49f, 0.5f, 2 }.Select(time => track.At(track.Times.Find(time)).X)]);
    }

    [Fact]
    public void A_file_adds_events_and_repetition_to_the_clip_of_a_model()
    {
        var swim = new AnimationClip("Swim", [new(new("Tail", TrackKind.Scale), new([0, 2]), [Vector4.One, Vector4.One])]);
        var clip = ClipFile.Read(
            XElement.Parse("<AnimationClip from='Fish.glb#Swim' loop='true'><Event at='1' call='Splash' value='3' /></AnimationClip>"),
            "SwimLoop",
            path => path == "Fish.glb#Swim" ? swim : null
        );
        Assert.Equal(("SwimLoop", 2, true, 1), (clip.Name, clip.Length, clip.Loop, clip.Tracks.Length));
        Assert.Equal(new ClipEvent(1, "Splash", "3"), Assert.Single(clip.Events));
    }

    private static AnimationClip Read(string tracks) => ClipFile.Read(XElement.Parse($"<AnimationClip>{tracks}</AnimationClip>"), "", _ => null);
}
