/*
 * Reads animation clips from XML and checks the sampled values, the reported mistakes and what a
 * clip does to objects. Sampling takes two steps: the track's Times find the place between keys,
 * and At computes the value there. Tests of pure reading use the Read helper and need no app,
 * while those that depend on paths, line numbers or pictures start one on an AssetFolder.
 */
using System.Xml.Linq;

namespace Engine.Tests;

public class ClipFileTests
{
    [Fact]
    public void Interpolation_between_keys_is_smooth_and_never_overshoots()
    {
        var clip = Read("<Track object='Panel' member='CanvasGroup.Alpha' keys='0:0 0.1:0.9 0.4:1 1:0' />");
        var track = clip.Tracks[0];
        Assert.Equal(new TrackTarget("Panel", TrackKind.Member, "CanvasGroup.Alpha"), track.Target);

        // 101 samples, 0.01 s apart, so that samples 10, 40 and 100 fall on the keys at 0.1, 0.4
        // and 1.
        var values = Enumerable.Range(0, 101).Select(i => track.At(track.Times.Find(i * 0.01f)).X).ToArray();
        Assert.Equal([0, 0.9f, 1, 0], [values[0], MathF.Round(values[10], 3), MathF.Round(values[40], 3), values[100]]);
        Assert.All(values, value => Assert.InRange(value, 0, 1.0001f));
        // The steepest stretch rises by 0.9 within ten samples, about 0.09 each. A limit of 0.2
        // leaves room for smoothing but catches a jump.
        Assert.All(values.Zip(values.Skip(1)), pair => Assert.InRange(Math.Abs(pair.First - pair.Second), 0, 0.2f));
    }

    /// <summary>
    /// Turns of 360 or 720 degrees end where they began, so the cases fail if only the end
    /// rotations are blended. Linear: 0.625 of 720 is 450, which looks like 90. InQuad at half time
    /// is a quarter, 90 of 360. In the last case the key's own OutQuad replaces the track's ease:
    /// 40 + 0.75 * 40 = 70, where InQuad would give 50.
    /// </summary>
    [Theory]
    [InlineData("keys='0:0,0,0 1:0,360,0'", 0.5f, 180)]
    [InlineData("keys='0:0,0,0 1:0,720,0' blend='linear'", 0.625f, 90)]
    [InlineData("keys='0:0,-10,0 1:0,10,0'", 0.5f, 0)]
    [InlineData("keys='0:0,0,0 1:0,360,0' ease='InQuad'", 0.5f, 90)]
    [InlineData("keys='0:0,0,0 1:0,40,0 2:0,80,0:OutQuad' ease='InQuad'", 1.5f, 70)]
    public void Angles_turn_as_far_and_as_fast_as_they_are_written(string keys, float time, float degrees)
    {
        var track = Read($"<Track member='Angles' {keys} />").Tracks[0];
        Assert.Equal(0, track.At(track.Times.Find(time)).AsQuaternion().AngleTo(Rotations.FromAngles(0, degrees, 0)), 0.1f);
    }

    [Theory]
    [InlineData("<Track member='Scale' keys='0:1' blend='Liner' />", "'Liner' is none of Smooth, Linear, Step")]
    [InlineData("<Track member='Scale' keys='0:1 1:2:OutBak' />", "'OutBak' is none of")]
    [InlineData("<Track member='Scale' keys='0:1' eas='OutBack' />", "Track has no 'eas'")]
    [InlineData("<Track member='Scale' keys='1:1 0:2' />", "does not come after")]
    [InlineData("<Track member='Scale' keys='0:big' />", "'big' is not a valid value")]
    [InlineData("<Track member='Image.Sprite' keys='0:Nowhere' />", "no Sprite at 'Nowhere'")]
    public void A_mistake_in_the_file_is_reported_with_its_line(string track, string message)
    {
        using var files = new AssetFolder().With("Pop.xml", $"<AnimationClip>\n{track}</AnimationClip>");
        using var app = files.Start();

        var fault = Assert.Single(TemplateCheck.Run());

        app.ExpectError(message);
        Assert.Equal(("Pop.xml", 2), (fault.Path, fault.Line));
    }

    [Fact]
    public void A_missing_clip_or_target_is_reported_once()
    {
        using var files = new AssetFolder()
            .With("Sign.xml", "<Object name='Sign'><ClipPlayer clips='Pop' /></Object>")
            .With(
                "Pop.xml",
                "<AnimationClip>\n<Track object='Bord' member='Scale' keys='0:1' />\n<Track member='Image.Color' keys='0:#FFFFFF' /></AnimationClip>"
            );
        using var app = files.Start();
        var warnings = new List<string>();
        // Listens before the template is created, so that warnings given while loading would be
        // counted too.
        App.Log.Written.Subscribe(entry => warnings.Add(entry.Message));
        var player = App.Assets.Load<ObjectTemplate>("Sign")!.Create().Require<ClipPlayer>();

        // Each name is played twice, yet three warnings are expected: one for each of the two
        // targets that Pop can't find, and one for the unknown Pup. The tasks must also complete
        // although nothing could be animated.
        foreach (var name in (string[])["Pop", "Pup", "Pop", "Pup"])
            app.Finish(player.Play(name));

        Assert.Collection(
            warnings,
            warning => Assert.Matches("Pop.xml.*2.*no object 'Bord'", warning),
            warning => Assert.Matches("Pop.xml.*3.*no 'Image.Color'", warning),
            warning => Assert.Contains("no clip 'Pup'", warning)
        );
    }

    [Fact]
    public void Animating_a_material_changes_only_one_renderer()
    {
        using var files = new AssetFolder()
            .With("Lamp.xml", "<Object><MeshRenderer mesh='Engine/Cube' sharedMaterials='Red' /><ClipPlayer clips='Blink' /></Object>")
            .With("Red.xml", "<Material shader='Engine/Unlit' _Color='#FF0000' />")
            .With("Blink.xml", "<AnimationClip><Track member='Material._Color' keys='0:#FF0000 0.1:#00FF00' /></AnimationClip>");
        using var app = files.Start();
        // The camera looks at the origin, where the blinking lamp stays, so that lamp fills the
        // middle of the picture. The other lamp, 1.2 higher, shows at 7/8 of the height.
        new SceneObject("Camera") { Position = new Vector3(0, 0, -3) }.Add<Camera>();
        var blinking = App.Assets.Load<ObjectTemplate>("Lamp")!.Create();
        var other = App.Assets.Load<ObjectTemplate>("Lamp")!.Create();
        other.Position = new Vector3(0, 1.2f, 0);

        // Both lamps name the same material file. Playing to the last key turns one green, and the
        // other must still be red.
        app.Finish(blinking.Require<ClipPlayer>().Play("Blink"));

        var picture = app.Picture();
        Assert.Equal(
            ("00FF00FF", "FF0000FF"),
            (picture.At(picture.Width / 2, picture.Height / 2), picture.At(picture.Width / 2, picture.Height * 7 / 8))
        );
    }

    [Fact]
    public void Boolean_values_hold_until_the_next_key()
    {
        var track = Read("<Track object='Hint' member='Active' keys='0:true 0.5:false' />").Tracks[0];
        // A boolean is sampled as 1 or 0 in X. It is still true at 0.49, changes exactly at the
        // key, and keeps the last value after the end.
        Assert.Equal([1, 1, 0, 0], [.. new[] { 0, 0.49f, 0.5f, 2 }.Select(time => track.At(track.Times.Find(time)).X)]);
    }

    [Fact]
    public void A_file_adds_events_and_repetition_to_the_clip_of_a_model()
    {
        // Two equal keys at 0 and 2 give the clip its length of 2 without any motion.
        var swim = new AnimationClip("Swim", [new(new("Tail", TrackKind.Scale), new([0, 2]), [Vector4.One, Vector4.One])]);
        // Tracks and length come from the clip named by 'from', the name from the argument, and
        // loop and events from the XML. The event's value stays text until a method is called with
        // it.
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
