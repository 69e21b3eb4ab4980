namespace Tesmira.Features;

/// <summary>What a face shows for a moment, each part from 0 to 1.</summary>
/// <param name="Jaw">How far the jaw is open, as a camera sees it: a mouth opens further.</param>
/// <param name="Raised">How far brows and upper lids are raised.</param>
/// <param name="Pout">How far the lips are pursed. It shows only on an open mouth.</param>
public readonly record struct FaceExpression(float Smile, float Jaw = 0, float Raised = 0, float LeftLid = 0, float RightLid = 0, float Pout = 0)
{
    public static readonly FaceExpression Happy = new(1, 0.13f, 0.3f);
    public static readonly FaceExpression Cheering = new(1, 0.75f, 0.8f);
    public static readonly FaceExpression Laughing = new(1, 0.18f, 0, 1, 1);
    public static readonly FaceExpression Winking = new(1, 0.1f, 0.2f, LeftLid: 1);
    public static readonly FaceExpression Delighted = new(1, 0.25f, 1);
    public static readonly FaceExpression Proud = new(1, 0, 0.5f);
    public static readonly FaceExpression Grateful = new(1, 0, 0.2f, 1, 1);
    public static readonly FaceExpression Amazed = new(0.3f, 0.15f, 1);
    public static readonly FaceExpression Puzzled = new(0, 0, 0.8f);
    public static readonly FaceExpression Sorry = new(0, 0.06f, 0.9f, Pout: 0.3f);
    public static readonly FaceExpression Kissing = new(0, 0.025f, 0.3f, 1, 1, Pout: 1);
    public static readonly FaceExpression Yawning = new(0, 0.25f, 0, 1, 1, Pout: 0.25f);
    public static readonly FaceExpression Wincing = new(0, 0.2f, 0, 1, 1, Pout: 0.6f);

    /// <summary>The face that goes with a gesture, by the gesture's id.</summary>
    public static FaceExpression OfGesture(int id) =>
        id switch
        {
            Gestures.Gassho => Grateful,
            Gestures.VSign or Gestures.ThumbsUp => Winking,
            Gestures.Hooray => Cheering,
            Gestures.Think => Puzzled,
            Gestures.Shrug => Sorry,
            Gestures.Flex => Proud,
            Gestures.Kiss => Kissing,
            Gestures.Marvel => Amazed,
            _ => Happy,
        };

    public static FaceExpression Of(AvatarEmote emote) =>
        emote switch
        {
            { EmoteKind: AvatarEmoteKind.GestureEmote } => OfGesture(emote.GestureEmoteAnimationIds.FirstOrDefault()),
            { WholeEmoteId: 1 } => Grateful, // a bow
            { WholeEmoteId: 2 } => Cheering, // a jump
            { WholeEmoteId: 3 } => Laughing, // a dance
            { WholeEmoteId: 4 } => Yawning, // a stretch
            _ => Happy,
        };

    /// <summary>Sets the weights of a tracked face that looks like this.</summary>
    public void ApplyTo(Dictionary<string, float> blendShapes)
    {
        blendShapes["mouthSmile_L"] = Smile;
        blendShapes["mouthSmile_R"] = Smile;
        blendShapes["jawOpen"] = Jaw;
        blendShapes["mouthFunnel"] = Pout;
        blendShapes["eyeWide_L"] = Raised;
        blendShapes["eyeWide_R"] = Raised;
        blendShapes["eyeBlink_L"] = LeftLid;
        blendShapes["eyeBlink_R"] = RightLid;
    }

    public FaceExpression Towards(FaceExpression goal, float part) =>
        new(
            float.Lerp(Smile, goal.Smile, part),
            float.Lerp(Jaw, goal.Jaw, part),
            float.Lerp(Raised, goal.Raised, part),
            float.Lerp(LeftLid, goal.LeftLid, part),
            float.Lerp(RightLid, goal.RightLid, part),
            float.Lerp(Pout, goal.Pout, part)
        );
}
