namespace Tesmira.Features;

/// <summary>
/// Moves the face of a user whom no tracker sees: it blinks, looks around a little and back to the viewer, smiles, joins in with emotes, and
/// speaks with the user's voice. Eyes go first, the head follows.
/// </summary>
public sealed class IdleFace : Component
{
    /// <summary>How far the head follows the eyes when they look fully to the side or up, in degrees.</summary>
    private static readonly Vector2 HeadReach = new(16, 9);

    // How quickly each follows its goal: the seconds in which it covers about two thirds of the way.
    private const float EyesTimeConstant = 0.035f;
    private const float HeadTimeConstant = 0.28f;
    private const float SmileTimeConstant = 0.4f;
    private const float ExpressionTimeConstant = 0.09f;
    private const float MouthTimeConstant = 0.03f;

    /// <summary>How far the jaw of somebody who speaks loudly is open, as a camera sees it.</summary>
    private const float LoudJaw = 0.2f;

    /// <summary>How quickly the mouth closes when no more loudness is reported.</summary>
    private const float VoiceTimeConstant = 0.15f;

    /// <summary>How long an expression stays: as long as most emotes.</summary>
    private const float ExpressionSeconds = 2.1f;

    /// <summary>Quieter sounds are background noise.</summary>
    private const float MinVoiceLoudness = 0.2f;

    /// <summary>How much louder the room may have become since the last report. People pause before that matters, but a fan does not.</summary>
    private const float NoiseRise = 0.003f;

    /// <summary>A fan is not always equally loud.</summary>
    private const float NoiseMargin = 0.06f;

    /// <summary>A busy machine needs that long for the few frames until the photo is taken.</summary>
    private const float SecondsForPhoto = 1.5f;

    private readonly SeededRandom _random = new(Environment.TickCount);
    private readonly Dictionary<string, float> _blendShapes = BlendShapeLocation.DictionaryZero();
    private readonly ReactiveProperty<SimpleFaceMotion> _motion = new(SimpleFaceMotion.Empty);
    private readonly Blinking _blinking;

    /// <summary>Where the eyes should look, from -1 to 1: X to the avatar's left, Y up.</summary>
    private Vector2 _goal;
    private Vector2 _eyes;

    // The head's angles: turn, nod, lean. It follows a point that follows the goal, so that a movement begins as softly as it ends.
    private Vector3 _headGoal;
    private Vector3 _smoothedHeadGoal;
    private Vector3 _head;
    private float _smileGoal;
    private float _smile;
    private FaceExpression _expressionGoal;
    private FaceExpression _expression;
    private float _expressionSeconds;
    private float _voice;

    /// <summary>How loud the room is while nobody speaks, from 0 to 1.</summary>
    private float _noise;
    private float _mouth;
    private float _secondsToNextLook;

    public IdleFace() => _blinking = new Blinking(_random);

    public ReadOnlyReactiveProperty<SimpleFaceMotion> Motion => _motion;

    /// <summary>Opens the mouth for a moment, if this is louder than the room. Call it for each report, some 20 times a second.</summary>
    /// <param name="loudness">From 0 to 1.</param>
    public void Speak(float loudness)
    {
        _noise = Math.Min(loudness, _noise + NoiseRise);
        var quietest = Math.Max(MinVoiceLoudness, _noise + NoiseMargin);
        _voice = Math.Clamp((loudness - quietest) / (1 - quietest), 0, 1);
    }

    /// <summary>Looks at the viewer for a moment, with this expression.</summary>
    public void Show(FaceExpression expression)
    {
        _goal = Vector2.Zero;
        _headGoal = new Vector3(0, 0, _random.Next() < 0.5f ? 6 : -6);
        _smileGoal = expression.Smile;
        _expressionGoal = expression;
        _expressionSeconds = ExpressionSeconds;
        _secondsToNextLook = ExpressionSeconds + 0.9f;
    }

    /// <summary>For a photo: the eyes are open at once, and neither blink nor look elsewhere for a moment.</summary>
    public void HoldStill()
    {
        _blinking.KeepOpen(SecondsForPhoto);
        _secondsToNextLook = Math.Max(_secondsToNextLook, SecondsForPhoto);
    }

    protected override void OnEnable()
    {
        _goal = Vector2.Zero;
        _smile = 0.7f;
        _smileGoal = 0.7f;
        _expressionSeconds = 0;
        _secondsToNextLook = 2;
    }

    protected override void OnUpdate()
    {
        var seconds = App.Time.Delta;
        _secondsToNextLook -= seconds;
        if (_secondsToNextLook <= 0)
            LookElsewhere();
        _blinking.Move(seconds);
        Follow(seconds);
        UpdateBlendShapes();
        var rotation = Rotations.FromAngles(_head.X, _head.Y, 90 - _head.Z);
        _motion.OnNext(new SimpleFaceMotion(Vector3.Zero, rotation, _blendShapes));
    }

    protected override void OnDestroy() => _motion.Dispose();

    /// <summary>Looks back at the viewer, or from there at a random point nearby.</summary>
    private void LookElsewhere()
    {
        var isAway = _goal != Vector2.Zero;
        _goal = isAway ? Vector2.Zero : new Vector2(_random.Range(0.25f, 0.7f) * (_random.Next() < 0.5f ? -1 : 1), _random.Range(-0.25f, 0.35f));
        _secondsToNextLook = isAway ? _random.Range(2.5f, 6) : _random.Range(0.7f, 2);
        _headGoal = new Vector3(_goal.X * HeadReach.X, _goal.Y * HeadReach.Y, _random.Range(-6f, 6f));
        _smileGoal = isAway ? _random.Range(0.7f, 0.9f) : _random.Range(0.5f, 0.7f);
        // People often blink as they look elsewhere.
        if (_random.Next() < 0.4f)
            _blinking.Begin();
    }

    private void Follow(float seconds)
    {
        _smoothedHeadGoal = Vector3.Lerp(_smoothedHeadGoal, _headGoal, Part(HeadTimeConstant));
        _head = Vector3.Lerp(_head, _smoothedHeadGoal, Part(HeadTimeConstant));
        // The further the head has turned towards the goal, the less the eyes have to.
        var toTurn = _goal - 0.6f * new Vector2(_head.X, _head.Y) / HeadReach;
        _eyes = Vector2.Lerp(_eyes, toTurn, Part(EyesTimeConstant));
        _expressionSeconds -= seconds;
        var isExpressive = _expressionSeconds > 0;
        _expression = _expression.Towards(isExpressive ? _expressionGoal : default, Part(ExpressionTimeConstant));
        _smile = float.Lerp(_smile, _smileGoal, Part(isExpressive ? ExpressionTimeConstant : SmileTimeConstant));
        _mouth = float.Lerp(_mouth, _voice, Part(MouthTimeConstant));
        _voice = float.Lerp(_voice, 0, Part(VoiceTimeConstant));

        float Part(float time) => 1 - MathF.Exp(-seconds / time);
    }

    private void UpdateBlendShapes()
    {
        // When the eyes look to the avatar's left, the left eye turns outwards and the right one inwards.
        SetBoth("eyeLookOut_L", "eyeLookIn_R", Math.Max(_eyes.X, 0));
        SetBoth("eyeLookOut_R", "eyeLookIn_L", Math.Max(-_eyes.X, 0));
        SetBoth("eyeLookUp_L", "eyeLookUp_R", Math.Max(_eyes.Y, 0));
        SetBoth("eyeLookDown_L", "eyeLookDown_R", Math.Max(-_eyes.Y, 0));
        var shown = _expression with
        {
            Smile = _smile,
            Jaw = Math.Max(LoudJaw * _mouth, _expression.Jaw),
            LeftLid = Math.Max(_blinking.Closed, _expression.LeftLid),
            RightLid = Math.Max(_blinking.Closed, _expression.RightLid),
        };
        shown.ApplyTo(_blendShapes);
    }

    private void SetBoth(string left, string right, float strength)
    {
        _blendShapes[left] = strength;
        _blendShapes[right] = strength;
    }

    /// <summary>Lids that fall quickly, rise even more quickly and come to rest softly, now and then twice. Half closed eyes look bored.</summary>
    private sealed class Blinking(SeededRandom random)
    {
        private const float ClosingSeconds = 0.05f;
        private const float ClosedSeconds = 0.03f;
        private const float OpeningSeconds = 0.11f;
        private float _secondsToNext = 1.5f;
        private float _age = 1;

        /// <summary>From 0 for open to 1.</summary>
        public float Closed { get; private set; }

        public void Begin()
        {
            if (_age < ClosingSeconds + ClosedSeconds + OpeningSeconds)
                return;
            _age = 0;
            _secondsToNext = random.Next() < 0.15f ? 0.32f : random.Range(2f, 5.5f);
        }

        public void KeepOpen(float seconds)
        {
            _age = ClosingSeconds + ClosedSeconds + OpeningSeconds;
            _secondsToNext = Math.Max(_secondsToNext, seconds);
        }

        public void Move(float seconds)
        {
            _age += seconds;
            _secondsToNext -= seconds;
            if (_secondsToNext <= 0)
                Begin();
            if (_age < ClosingSeconds + ClosedSeconds)
            {
                var fallen = Math.Min(_age / ClosingSeconds, 1);
                Closed = fallen * fallen * (3 - 2 * fallen);
                return;
            }
            var left = 1 - Math.Min((_age - ClosingSeconds - ClosedSeconds) / OpeningSeconds, 1);
            Closed = left * left * left;
        }
    }
}
