/*
 * Ties the controls to the TimelinePlayer on the same object once, in OnStart. Slider and player
 * then drive each other: a change of the slider goes through Scrub to the player, and OnUpdate
 * writes the player's time back. The ball is pushed in OnFixed, apart from the timeline.
 */
using System.Globalization;

namespace Tesmira.Workshop;

/// <summary>Lets the user scrub, skip and mute a timeline, blur the scene and roll a ball.</summary>
[Needs(typeof(TimelinePlayer))]
internal sealed class Show : Component
{
    /// <summary>
    /// At stick direction (0, 1) the force is (0, 0, -6).
    /// </summary>
    private const float Push = 6;

    [Authored]
    private readonly Rabbit _rabbit;

    [Authored]
    private readonly MobilePostEffect _camera;

    [Authored]
    private readonly RigidBody _ball;

    [Authored]
    private readonly Joystick _stick;

    [Authored]
    private readonly Slider _slider;

    [Authored]
    private readonly TextGraphic _value;

    [Authored]
    private readonly Button _skipButton;

    [Authored]
    private readonly Toggle _fireworksRow;

    [Authored]
    private readonly Toggle _bokehRow;

    private TimelinePlayer Player => Owner.Require<TimelinePlayer>();

    protected override void OnStart()
    {
        var timeline = Player.Timeline!;
        _slider.Max = (float)timeline.Length;
        // The first value is dropped, so it neither pauses nor moves the player.
        _slider.Changed.Skip(1).Subscribe(Scrub).AddTo(this);
        _skipButton.Clicked.Subscribe(_ => Skip(timeline)).AddTo(this);
        _fireworksRow.Changed.Subscribe(isOn => Player.SetMuted(timeline.FindTrack("Fireworks")!, !isOn)).AddTo(this);
        _bokehRow.Changed.Subscribe(isOn => _camera.Activate("Bokeh", isOn)).AddTo(this);
        // The cast cuts off the fraction: 3.9 shows as 3.
        App.Frame.Watch(() => (int)Player.Time).Subscribe(second => _value.Text = second.ToString(CultureInfo.InvariantCulture)).AddTo(this);
    }

    /// <summary>
    /// Set without notice, or playback itself would end up in Scrub and pause the player.
    /// </summary>
    protected override void OnUpdate() => _slider.SetWithoutNotice((float)Player.Time);

    /// <summary>The cameras look against Z.</summary>
    protected override void OnFixed() => _ball.AddForce(new Vector3(_stick.Direction.X, 0, _stick.Direction.Y) * -Push);

    private void Scrub(float time)
    {
        Player.Pause();
        Player.Time = time;
    }

    private void Skip(Timeline timeline)
    {
        Player.Time = timeline.FindJump("Skip")!.Destination.Time;
        Player.Play();
    }

    [ClipEvent]
    private void Wave() => _rabbit.Wave();
}
