/*
 * Builds the named bones of one body and the "ACC_" locators that hang on them, all in the
 * constructor. Positions are written for the drawn body; Place bends them with Fit, while Add
 * takes positions that are already final. Bones come first, parents before children, because
 * locators copy the positions of finished bones and the glb writer looks up parents by index.
 * Sides are given as 1 for left and -1 for right, which mirrors X and selects the name.
 */
namespace Tesmira.Content;

/// <summary>The bones of a body and the locators on which things are worn. Pose, finger and head code relies on the axes of every bone.</summary>
internal sealed class BodySkeleton : Skeleton
{
    private static readonly Vector3 Up = Vector3.UnitY;
    private static readonly Vector3 Forward = Vector3.UnitZ;
    private static readonly Vector3 Left = Vector3.UnitX;

    private readonly BodyShape _body;

    public BodySkeleton(BodyShape body)
    {
        // Must be set before any bone is added, since Place reads it.
        _body = body;
        AddSpine();
        foreach (var side in (ReadOnlySpan<float>)[1, -1])
        {
            AddArm(side);
            AddLeg(side);
            AddSideLocators(side);
        }
        AddMiddleLocators();
        // Comes last, when every bone and locator is in place.
        SkeletonCheck.Run(this, body);
    }

    private void Place(string name, string? parent, Vector3 axis, Vector3 second, Vector3 position) =>
        Add(name, parent, axis, second, _body.Fit(position));

    private void AddSpine()
    {
        const float depth = -.006f;
        var head = new Vector3(0, 1.295f, depth);
        Place("Root", null, Left, Up, default);
        Place("Hips", "Root", Up, Forward, new(0, .80f, depth));
        Place("Spine", "Hips", Up, Forward, new(0, .90f, depth));
        Place("Spine1", "Spine", Up, Forward, new(0, 1.02f, depth));
        // Measured down from the fitted head instead of being fitted itself, so that the distance
        // is exactly NeckToHead. On F001 the head's joint is at 1.295 and the neck's at about
        // 1.229; on M001 they are at 1.385 and about 1.304.
        Add("Neck", "Spine1", Up, Forward, _body.Fit(head) - Up * _body.NeckToHead);
        Place("Head", "Neck", Up, Forward, head);
        Place("HeadPivot", "Head", Up, Forward, head);
    }

    private void AddArm(float side)
    {
        var name = Name(side);
        var outward = Left * side;
        // Turns a point relative to the middle of the left arm into one of the drawn body,
        // mirrored in X for the right side. It is the inverse of BodyShape.InArm.
        Vector3 At(Vector3 inArm) => new(side * inArm.X, BodyShape.ArmHeight + inArm.Y, BodyShape.ArmDepth + inArm.Z);
        Place(name + "Shoulder", "Spine1", outward, Forward, At(new(.030f, 0, 0)));
        Place(name + "Arm", name + "Shoulder", outward, Forward, At(new(.115f, 0, 0)));
        Place(name + "ForeArm", name + "Arm", outward, Forward, At(new(.310f, 0, 0)));
        Place(name + "Hand", name + "ForeArm", outward, Forward, At(new(.500f, 0, 0)));
        var thumb = HandShape.ThumbDirection;
        // Joint 4 is the fingertip. It becomes a bone as well, though neither the skin weights nor
        // the human bones use it.
        for (var joint = 1; joint <= 4; joint++)
        {
            for (var finger = 0; finger < HandShape.Fingers.Length; finger++)
                Place(
                    Joint(HandShape.Fingers[finger], joint),
                    Above(HandShape.Fingers[finger], joint),
                    outward,
                    Forward,
                    At(HandShape.Joint(finger, joint))
                );
            // The thumb points obliquely, so its second axis is its direction turned by a right
            // angle within the horizontal plane. On the left, (.906, 0, .423) goes with (-.423, 0,
            // .906); their dot product is 0, and the factor side keeps it so on the right.
            Place(
                Joint("Thumb", joint),
                Above("Thumb", joint),
                new(side * thumb.X, 0, thumb.Z),
                new(-side * thumb.Z, 0, thumb.X),
                At(HandShape.ThumbJoint(joint))
            );
        }

        string Joint(string finger, int joint) => $"{name}Hand{finger}{joint}";
        // The first joint hangs on the hand, each later one on the joint before it: LeftHandIndex2
        // on LeftHandIndex1.
        string Above(string finger, int joint) => joint == 1 ? name + "Hand" : Joint(finger, joint - 1);
    }

    private void AddLeg(float side)
    {
        var name = Name(side);
        // Made for both bodies, whether or not they have a bust, because the template puts
        // colliders on Breast2 in either case.
        Place(name + "Breast1", "Spine1", Forward, Up, new(side * .046f, 1.078f, .030f));
        Place(name + "Breast2", name + "Breast1", Forward, Up, new(side * .046f, 1.078f, .075f));
        Place(name + "UpLeg", "Hips", -Up, Forward, new(side * .066f, .745f, -.006f));
        Place(name + "Leg", name + "UpLeg", -Up, Forward, new(side * .066f, .415f, -.006f));
        Place(name + "Foot", name + "Leg", Forward, Up, new(side * .060f, .075f, -.014f));
        Place(name + "ToeBase", name + "Foot", Forward, Up, new(side * .062f, .022f, .055f));
    }

    private void AddSideLocators(float side)
    {
        var name = Name(side);
        const float chin = BodyShape.Chin;
        const float arm = BodyShape.ArmHeight;
        // Hangs on the forearm, not the hand, so that what is worn at the wrist stays put when the
        // hand bends. The ankle's locator hangs on the lower leg in the same way.
        Locate($"{name}Wrist", name + "ForeArm", new(side * .470f, arm, BodyShape.ArmDepth));
        Locate($"{name}Palm", name + "Hand", new(side * .535f, arm - .014f, BodyShape.ArmDepth));
        Locate($"{name}Ankle", name + "Leg", new(side * .058f, .10f, -.018f));
        Locate($"{name}Breast", "Spine1", new(side * .05f, 1.10f, .08f));
        Locate($"{name}Scapula", name + "Shoulder", new(side * .060f, arm - .02f, -.078f));
        LocateOnHead($"{name}Ear", new(side * .106f, chin + .070f, -.012f));
        LocateOnHead($"{name}Knot", new(side * .100f, chin + .200f, -.050f));
        LocateOnHead($"{name}Eye", new(side * .045f, chin + .100f, .096f));
        foreach (var joint in (ReadOnlySpan<string>)["Arm", "Hand", "UpLeg", "Leg", "Foot"])
            LocateAt(name + joint, name + joint);
        LocateAt(name + "Elbow", name + "ForeArm");
        // Sits on the second joint of each finger, so AddArm must have run for this side.
        foreach (var finger in HandShape.Fingers.Append("Thumb"))
            LocateAt($"{name}Hand{finger}", $"{name}Hand{finger}2");
    }

    private void AddMiddleLocators()
    {
        const float chin = BodyShape.Chin;
        Locate("CenterBreast", "Spine1", new(0, 1.10f, .080f));
        Locate("Necklace", "Spine1", new(0, 1.19f, .045f));
        Locate("Neck", "Neck", new(0, 1.235f, 0));
        Locate("Back", "Spine1", new(0, 1.09f, -.075f));
        Locate("Waist", "Hips", new(0, .90f, -.006f));
        Locate("Hips", "Hips", new(0, .80f, -.10f));
        LocateOnHead("CenterKnot", new(0, chin + .25f, -.06f));
        // Uses the fitted head and adds HeadToMouth unscaled, for the same reason as the neck: the
        // program restores that exact height. On F001 this gives about 1.304. Its axes are those
        // of the head bone, unlike those of the other locators.
        Add("ACC_Mouth", "Head", Up, Forward, PositionOf("Head") + Up * _body.HeadToMouth + Forward * .104f);
        // These two share the mouth's position but stand upright. They read it back, so ACC_Mouth
        // has to be added first.
        Add("ACC_Mouth1", "Head", Left, Up, PositionOf("ACC_Mouth"));
        Add("ACC_Mouth2", "Head", Left, Up, PositionOf("ACC_Mouth"));
    }

    // Locators stand upright, so that what is worn on them needs no rotation.
    private void Locate(string name, string bone, Vector3 position) => Place("ACC_" + name, bone, Left, Up, position);

    /// <summary>
    /// FitHead already ends with Fit. Going through Place would fit the point twice.
    /// </summary>
    private void LocateOnHead(string name, Vector3 position) => Add("ACC_" + name, "Head", Left, Up, _body.FitHead(position));

    /// <summary>
    /// The bone's position is already fitted, so it goes straight to Add.
    /// </summary>
    private void LocateAt(string name, string bone) => Add("ACC_" + name, bone, Left, Up, PositionOf(bone));

    private static string Name(float side) => side > 0 ? "Left" : "Right";
}
