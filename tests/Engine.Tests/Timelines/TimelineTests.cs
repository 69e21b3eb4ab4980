/*
 * Plays timelines on a small stage built from XML and reads back what its objects show. Start
 * writes the timeline beside Stage.xml, starts the app, keeps it in _app and returns the player of
 * a new Stage, so it has to run before a test uses _app or Find. The tests then step frames of
 * 1/60 second and compare positions, sprites, particle counts and the calls recorded by Gong.
 * xUnit makes a new instance for each test case, so cases share neither folder nor app.
 */
namespace Engine.Tests;

public sealed class TimelineTests : IDisposable
{
    /// <summary>
    /// Key times count from the start of their clip: the Position key at 1 is reached at 0.5 + 1 =
    /// 1.5. A Range without a length lasts until the timeline ends, at the 3 seconds set by Start.
    /// </summary>
    private const string Tracks = """
        <CameraTrack name="Camera"><Shot at="0.5" camera="Near" /><Shot at="1" camera="Far" blend="1" ease="Linear" /></CameraTrack>
        <ClipTrack name="Sail" object="Boat">
          <Clip at="0.5">
            <Track member="Position" keys="0:1,0,0 1:5,0,0" blend="Linear" />
            <Track member="Scale" keys="0:1,1,1 0.5:2,2,2" />
            <Track member="SpriteRenderer.Sprite" keys="0:A 0.5:B" />
          </Clip>
          <Clip at="2" blend="1"><Track member="Position" keys="0:9,0,0" /><Track member="SpriteRenderer.Sprite" keys="0:C" /></Clip>
        </ClipTrack>
        <ActiveTrack object="Badge"><Range at="1" length="1" /><Range at="2.8" /></ActiveTrack>
        <EffectTrack object="Splash"><Range at="0.2" length="0.73" /><Range at="1.4" /></EffectTrack>
        """;

    private readonly AssetFolder _files = new AssetFolder().With(
        "Stage.xml",
        """
        <Object name="Stage">
          <TimelinePlayer timeline="Scene" />
          <Gong />
          <AudioSource />
          <Object name="Camera"><Camera /><CameraBrain /></Object>
          <Object name="Main" at="0 0 -1"><VirtualCamera priority="11" offset="0 3 0" /></Object>
          <Object name="Near" at="0 0 -2"><VirtualCamera /></Object>
          <Object name="Far" at="0 0 -6"><VirtualCamera /></Object>
          <Object name="Boat"><SpriteRenderer /></Object>
          <Object name="Badge" active="false" />
          <Object name="Splash">
            <ParticleSystem playOnEnable="false"><Effect rate="41" burst="5" life="2 2" /></ParticleSystem>
            <Object name="Fog"><ParticleSystem playOnEnable="false"><Effect rate="0" burst="2000" life="9 9" maxParticles="2000" size="0.01 0.01" /></ParticleSystem></Object>
          </Object>
        </Object>
        """
    );

    private TestApp? _app;

    /// <summary>
    /// The app goes first because it was started on the folder. It is null where a test did not
    /// call Start.
    /// </summary>
    public void Dispose()
    {
        _app?.Dispose();
        _files.Dispose();
    }

    /// <summary>
    /// At 1.25 the first clip is 0.75 in, so x is 1 + 4 * 0.75 = 4, and the camera is a quarter of
    /// the way from -2 to -6. At 2.75 the eased blend from 5 to 9 has reached (1 - cos(0.75π)) / 2
    /// = 0.854, hence 8.414. Particles are a burst of 5 plus 41 a second: 5 + 2, then 5 + 29, and
    /// at last 5 + 55 from the second range plus 7 of the first that are younger than 2 seconds.
    /// </summary>
    [Theory]
    [InlineData(0.25, 1, 1, "A", false, -1, 7)]
    [InlineData(1.25, 4, 2, "B", true, -3, 34)]
    [InlineData(2.75, 8.414f, 2, "C", false, -6, 67)]
    public void Playing_and_skipping_and_seeking_back_show_the_same_state(
        double time,
        float x,
        float scale,
        string sprite,
        bool badge,
        float cameraZ,
        int particles
    )
    {
        var player = Start(Tracks);
        player.Play();
        _app!.Frames((int)(time * 60));
        Assert.Equal(time, player.Time, 0.001);
        var played = Check();

        // From 0 the time is skipped forwards, from 2.95 it is sought backwards, as the tested
        // times all lie before that.
        foreach (var before in (double[])[0, 2.95])
        {
            player.Stop();
            player.Time = before;
            player.Play();
            player.Time = time;
            Assert.Equal(played, Check());
        }

        Vector3[] Check()
        {
            // The frames after the pause must not move anything, so holding still is tested too.
            player.Pause();
            _app.Frames(3);
            var boat = Find("Boat");
            var splash = Find("Splash").Require<ParticleSystem>();
            Assert.Equal(x, boat.LocalPosition.X, 0.01f);
            Assert.Equal(cameraZ, Find("Camera").Position.Z, 0.01f);
            Assert.Equal((scale, sprite, badge), (boat.LocalScale.X, boat.Require<SpriteRenderer>().Sprite!.Name, Find("Badge").Active));
            Assert.Equal(particles, splash.Count);
            return [.. splash.Particles.Select(particle => particle.Velocity)];
        }
    }

    [Fact]
    public void At_the_end_objects_keep_their_state_and_the_camera_returns_and_particles_play_out()
    {
        var player = Start(Tracks);
        var splash = Find("Splash").Require<ParticleSystem>();
        player.Play();

        // Particles born just before the end at 3 live until about 5, so some are left at 3.2 and
        // none at 5.2.
        _app!.Seconds(3.2f);
        Assert.Equal((false, 3, true, 9), (player.IsPlaying, player.Time, Find("Badge").Active, Find("Boat").LocalPosition.X));
        // With no shot running the camera is back at Main, whose position 0 0 -1 gets the offset 0
        // 3 0.
        Assert.Equal(new Vector3(0, 3, -1), Find("Camera").Position);
        Assert.True(splash.Count > 0);

        _app.Seconds(2);
        Assert.Equal(0, splash.Count);
        player.Play();
        Assert.Equal((0, false), (player.Time, Find("Badge").Active));
    }

    [Fact]
    public void Bindings_and_mutes_are_kept_by_the_player()
    {
        var player = Start(Tracks);
        var sail = player.Timeline!.FindTrack("Sail")!;
        // The track has no name attribute and is found by the name of its object.
        var badge = player.Timeline.FindTrack("Badge")!;
        var avatar = new SceneObject("Avatar").Add<Animator>();
        avatar.Owner.Add<SpriteRenderer>();
        player.Bind(sail, avatar);
        player.Play();
        _app!.Seconds(3.1f);
        Assert.Equal((9, 0), (avatar.Owner.Position.X, Find("Boat").Position.X));

        player.SetMuted(badge, true);
        player.SetMuted(player.Timeline.FindTrack("Camera")!, true);
        player.Play();
        _app.Seconds(1.5f);
        // Unmuted, the badge would be active at 1.5 and the camera halfway between Near and Far,
        // at -4.
        Assert.Equal((false, -1), (Find("Badge").Active, Find("Camera").Position.Z));
        Assert.Equal(5, avatar.Owner.Position.X, 0.01f);
        // A second player is not muted for the same track, so the mute belongs to the player and
        // not to the timeline.
        Assert.False(App.Assets.Load<ObjectTemplate>("Stage")!.Create().Require<TimelinePlayer>().IsMuted(badge));

        // A frame with a destroyed target must pass without failing. Binding null then leaves the
        // track without a target: if it fell back to the Boat of the file, x would leave 0.
        avatar.Owner.DestroyNow();
        _app.Frames();
        player.Bind(sail, null);
        _app.Frames();
        Assert.Equal(0, Find("Boat").Position.X);
    }

    /// <summary>
    /// Without options the jump from 2 to 1 repeats each second, so "loop" comes after 2, 3 and 4
    /// seconds, and 4.5 seconds end at 1.5. With once, the second pass runs on to 3. An inactive
    /// destination makes the jump do nothing. The call at 2 fires although the jump at 2 is listed
    /// before it.
    /// </summary>
    [Theory]
    [InlineData("", "", "start loop loop loop", true)]
    [InlineData("once='true'", "", "start loop loop end", false)]
    [InlineData("", "active='false'", "start loop end", false)]
    public void Markers_fire_in_order_even_across_jumps(string jump, string destination, string calls, bool goesOn)
    {
        var player = Start(
            $"""
            <Jump at="2" to="Hold" {jump} /><Destination name="Hold" at="1" {destination} />
            <Call call="Strike" value="start" /><Call at="2" call="Strike" value="loop" /><Call at="3" call="Strike" value="end" />
            """
        );
        player.Play();

        _app!.Seconds(4.5f);

        Assert.Equal((calls, goesOn), (string.Join(' ', player.Owner.Require<Gong>().Strikes), player.IsPlaying));
        Assert.Equal(goesOn ? 1.5 : 3, player.Time, 0.001);
    }

    [Fact]
    public void A_skip_fires_nothing_in_between_and_sounds_play_on_the_audio_source_beside_the_player()
    {
        _files.With(
            "Clip.xml",
            "<AnimationClip length='3'><Event at='1' call='Strike' value='a' /><Event at='2.5' call='Strike' value='b' /></AnimationClip>"
        );
        _files.With(
            "Ding.wav",
            [
                .. "RIFF\0\0\0\0WAVEfmt "u8,
                16,
                0,
                0,
                0,
                1,
                0,
                1,
                0,
                64,
                31,
                0,
                0,
                128,
                62,
                0,
                0,
                2,
                0,
                16,
                0,
                .. "data"u8,
                0,
                0,
                8,
                0,
                .. new byte[8 << 16],
            ]
        );
        var player = Start(
            """
            <ClipTrack object="."><Clip clip="Clip" /></ClipTrack>
            <Sound name="Skipped" at="1" clips="Ding" /><Sound name="Heard" at="2" clips="Ding" />
            <Jump name="Jump/Exit" at="1.9" to="Closing" /><Destination name="Closing" at="2" />
            """
        );
        var sounds = new List<string>();
        player.Passed.OfType<TimelineMarker, AudioMarker>().Subscribe(marker => sounds.Add(marker.Name));
        player.Play();
        _app!.Seconds(0.5f);

        // Setting the time from 0.5 to 2 passes over the sound and the event at 1 and the jump at
        // 1.9. What lies exactly at 2 still fires, and 0.6 seconds later the event at 2.5 has
        // fired as well.
        player.Time = player.Timeline!.FindJump("Jump/Exit")!.Destination.Time;
        _app.Seconds(0.6f);

        Assert.Equal(["Heard"], sounds);
        Assert.Equal(["b"], player.Owner.Require<Gong>().Strikes);
        Assert.True(player.Owner.Require<AudioSource>().IsPlaying);
    }

    /// <summary>
    /// The misspelt 'lenght' is the mistake under test and has to stay.
    /// </summary>
    [Theory]
    [InlineData("<ClipTrack><Clip clip='Nowhere' /></ClipTrack>", "no AnimationClip at 'Nowhere'")]
    [InlineData("<Jump at='1' to='Nowhere' />", "no destination 'Nowhere'")]
    [InlineData("<Jump at='1' to='Here' /><Destination name='Here' at='1' />", "its own time")]
    [InlineData("<ActiveTrack><Range at='1' lenght='1' /></ActiveTrack>", "no 'lenght'")]
    [InlineData("<LightTrack />", "no 'LightTrack'")]
    public void A_mistake_in_the_file_is_reported_with_its_line(string content, string message)
    {
        using var files = new AssetFolder().With("Scene.xml", $"<Timeline length='3'>\n{content}</Timeline>");
        using var app = files.Start();

        Assert.Equal(2, Assert.Single(TemplateCheck.Run()).Line);
        app.ExpectError(message);
    }

    [Fact]
    public void Drawn_frames_with_two_thousand_particles_allocate_nothing()
    {
        var player = Start(Tracks + "<Jump at='2.9' to='Again' /><Destination name='Again' at='0.6' />");
        player.Play();
        _app!.Seconds(6);

        var bytes = Allocations.Of(() =>
        {
            // These 150 frames last 2.5 seconds, longer than the loop of 2.3 from 0.6 to 2.9, so a
            // jump is measured too. The 6 seconds before let first-time work happen outside the
            // measurement.
            for (var i = 0; i < 15; i++)
            {
                _app.Frames(10);
                _ = AppHost.Current.Graphics.Picture;
            }
        });

        Assert.Equal((0, 2000), (bytes, Find("Fog").Require<ParticleSystem>().Count));
    }

    /// <summary>
    /// Looks below the first root only, which is the Stage from Start as long as a test creates its
    /// other objects later.
    /// </summary>
    private static SceneObject Find(string name) => App.Scene.Roots[0].Find(name)!;

    private TimelinePlayer Start(string content)
    {
        _app = _files
            .With("Scene.xml", $"<Timeline length='3'>{content}</Timeline>")
            .With("A.png", Png)
            .With("B.png", Png)
            .With("C.png", Png)
            .Start();
        return App.Assets.Load<ObjectTemplate>("Stage")!.Create().Require<TimelinePlayer>();
    }

    private static byte[] Png => new ImageTexture(2, 2).Encode(ImageFormat.Png);

    public sealed class Gong : Component
    {
        public List<string> Strikes { get; } = [];

        /// <summary>
        /// The attribute lets timeline calls and clip events reach this private method by its name.
        /// </summary>
        [ClipEvent]
        private void Strike(string value) => Strikes.Add(value);
    }
}
