/*
 * Turns the motion files and CSV tables under content/avatars/motion into the XML of avatar
 * animation: controllers, clips, poses and the parameter assets that refer to them. Make first
 * goes through both bodies, writing for each its controller, a clip per motion and a pose per
 * photo row, then writes the assets that serve both bodies at once. Assets refer to clips and
 * poses by path, so ClipOf and PoseOf build the path for the written file and for the reference
 * alike. Motion reads the movement and MotionClip computes its keys, while the other elements are
 * built here from the rows.
 */
using System.Globalization;
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>How avatars move by themselves: the animator's layers, the breathing standby, emotes, and entries to a collab.</summary>
internal sealed class AvatarMotion : Generator
{
    private const string Folder = "content/avatars/motion";
    private const string Clips = AssetPaths.Root + "Animations/Avatar/";
    private const string Results = AssetPaths.Root + "Parameters/LiveResultsImageType";

    /// <summary>
    /// Which part of the body each layer moves; all of it where nothing is named. A later layer lies over an earlier one, so whoever walks or sits, which
    /// is on WrappedBase, can wave.
    /// </summary>
    private static readonly (string Layer, string Mask)[] Layers =
    [
        ("Base", ""),
        ("LowerBody", "LeftLeg RightLeg"),
        ("FullBody", "Body LeftLeg RightLeg LeftArm LeftFingers RightArm RightFingers"),
        ("WrappedBase", "Body LeftLeg RightLeg LeftArm LeftFingers RightArm RightFingers"),
        ("LeftArm", "LeftArm LeftFingers"),
        ("RightArm", "RightArm RightFingers"),
        ("UpperBody", "Body LeftArm LeftFingers RightArm RightFingers"),
        ("LeftAndRightArm", "LeftArm LeftFingers RightArm RightFingers"),
    ];

    public override IReadOnlyList<string> Sources => [Folder];

    public static string ControllerOf(string body) => $"{Clips}{body}_Avatar.controller";

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var folder = Path.Combine(project.Root, Folder);
        foreach (var shape in (BodyShape[])[BodyShape.F001, BodyShape.M001])
        {
            // The skeleton is shared by all clips and poses of a body, but each gets its own
            // MotionClip, which keeps the bones it is solving in fields.
            var skeleton = new BodySkeleton(shape);
            output.WriteBundled("avatar/motion", ControllerOf(shape.Code) + ".xml", Xml.Text(Controller(shape.Code)));
            // BaseStandby is added because the controller names its clip whether or not the table
            // has a row for it. Several rows may use one motion, and Distinct keeps its clip from
            // being computed and written again. A name without a motion file ends the run with a
            // ContentException.
            foreach (var name in CsvRows.Read(Path.Combine(folder, "animations.csv")).Select(row => row["motion"]).Append("BaseStandby").Distinct())
                output.WriteBundled(
                    "avatar/motion",
                    ClipOf(name, shape.Code) + ".xml",
                    Xml.Text(new MotionClip(Motion.Read(folder, name), skeleton).Make())
                );
            // The pose column is both the name of the motion file and part of the asset's name;
            // "time" picks the moment, in seconds, that is frozen.
            foreach (var row in CsvRows.Read(Path.Combine(folder, "photos.csv")))
                output.WriteBundled(
                    "avatar/photos",
                    PoseOf(row["pose"], shape.Code) + ".xml",
                    Xml.Text(
                        new MotionClip(Motion.Read(folder, row["pose"]), skeleton).MakePose(float.Parse(row["time"], CultureInfo.InvariantCulture))
                    )
                );
        }
        // These are outside the loop over bodies because one parameter asset names the clips of
        // both.
        foreach (var row in CsvRows.Read(Path.Combine(folder, "animations.csv")))
        {
            // Kept without .xml, since the sequence below refers to the asset by this path and
            // only the written file has the ending.
            var animation = $"{AssetPaths.Root}Parameters/Animation/{row["asset"]}.asset";
            output.WriteBundled("avatar/motion", animation + ".xml", Xml.Text(Parameter(row, Motion.Read(folder, row["motion"]))));
            // Only assets whose name starts with WholeEmote also get a sequence, under the same
            // name in another folder.
            if (row["asset"].StartsWith("WholeEmote"))
                output.WriteBundled(
                    "avatar/motion",
                    $"{AssetPaths.Root}Parameters/SequenceAnimation/{row["asset"]}.asset.xml",
                    Xml.Text(Sequence(animation))
                );
        }
        // A row with an empty result still gave its poses above, but has no results photo.
        foreach (var row in CsvRows.Read(Path.Combine(folder, "photos.csv")).Where(row => row["result"] != ""))
            output.WriteBundled("avatar/photos", $"{Results}/LiveResultsImageType{row["result"]}.asset.xml", Xml.Text(ResultsPhoto(row)));
    }

    private static string PoseOf(string pose, string body) => $"{AssetPaths.Root}Parameters/Pose/{body}/Pose/{pose}_{body}.asset";

    /// <summary>
    /// The path as other assets name it; whoever writes the file adds .xml. Changing the pattern
    /// here changes the files, the controller and the parameters together.
    /// </summary>
    public static string ClipOf(string motion, string body) => $"{Clips}{motion}_{body}.anim";

    /// <summary>A choreography of one step.</summary>
    private static XElement Sequence(string animation) =>
        new(
            "AvatarSequenceAnimationParameter",
            new XElement(
                "Entries",
                new XElement("Item", new XElement("Animations", new XAttribute("waitFinish", true), new XAttribute("animations", animation)))
            )
        );

    /// <summary>
    /// Both poses are those that Make wrote from the same row, so the row's pose must go through
    /// PoseOf here too. Camera, width, height and offset are copied as text, without a check.
    /// </summary>
    private static XElement ResultsPhoto(IReadOnlyDictionary<string, string> row) =>
        new(
            "LiveResultsImageTypeParameter",
            new XAttribute("poseF", PoseOf(row["pose"], "F001")),
            new XAttribute("poseM", PoseOf(row["pose"], "M001")),
            new XAttribute("cameraPosition", row["camera"]),
            new XAttribute("resolutionWidth", row["width"]),
            new XAttribute("resolutionHeight", row["height"]),
            new XAttribute("focusOnHeadY", true),
            new XAttribute("offsetFocusingOnHeadY", row["above head"])
        );

    /// <summary>
    /// Declares one integer per layer, with the layer's own name, because the transitions in Layer
    /// test it under that name. BaseStandby is the only clip bound here; it fits the state Standby
    /// of the layer Base, whose clip name is "Base" + "Standby". The layers keep the order of the
    /// table, on which their overlaying depends.
    /// </summary>
    private static XElement Controller(string body) =>
        new(
            "AnimatorController",
            Layers.Select(layer => new XElement("Int", new XAttribute("name", layer.Layer))),
            new XElement("Float", new XAttribute("name", "SpeedMultiplier"), new XAttribute("value", 1)),
            new XElement("AnimationClip", new XAttribute("name", "BaseStandby"), new XAttribute("from", ClipOf("BaseStandby", body))),
            Layers.Select(layer => Layer(layer.Layer, layer.Mask))
        );

    /// <summary>A layer's parameter selects its state: 0 at rest, 1 gesture, 2 gift or base. The states' clips are assigned by name.</summary>
    private static XElement Layer(string name, string mask)
    {
        // The order matters: the position of a state in its list becomes the number that selects
        // it.
        string[] states = name switch
        {
            "Base" => ["Standby", "Base"],
            "WrappedBase" => ["Idle", "Base"],
            _ => ["Idle", "Gesture", "Gift"],
        };
        // With two states the index is doubled, so that the second answers to 2 as in the layers
        // with three: "Base = 0" leads to Standby and "Base = 2" to Base, while LeftArm has 0, 1
        // and 2 for Idle, Gesture and Gift. Only Base starts with weight 1. An empty mask gives
        // null, which XElement leaves out. Resting states run at speed 1, the others at the
        // SpeedMultiplier parameter.
        return new XElement(
            "Layer",
            new XAttribute("name", name),
            new XAttribute("weight", name == "Base" ? 1 : 0),
            mask == "" ? null : new XAttribute("mask", mask),
            states.Select(state => new XElement(
                "State",
                new XAttribute("name", state),
                new XAttribute("clip", name + state),
                new XAttribute("speed", state is "Standby" or "Idle" ? "1" : "SpeedMultiplier")
            )),
            states.Select(
                (state, index) =>
                    new XElement(
                        "Transition",
                        new XAttribute("to", state),
                        new XAttribute("when", $"{name} = {(states.Length == 2 ? index * 2 : index)}"),
                        new XAttribute("seconds", "0.2")
                    )
            )
        );
    }

    /// <summary>
    /// Builds the asset that plays one row's motion on its layer. The motion is needed only for its
    /// loop and tracking settings; its movement is in the clips.
    /// </summary>
    private static XElement Parameter(IReadOnlyDictionary<string, string> row, Motion motion)
    {
        var parameter = new XElement(
            "AnimationParameter",
            new XAttribute("commonAnimation", ClipOf(row["motion"], "F001")),
            new XAttribute("m001Animation", ClipOf(row["motion"], "M001")),
            new XAttribute("targetLayer", row["layer"])
        );
        // A looping motion on another layer does not get the attribute, though its clip is still
        // marked as a loop.
        if (motion.Loops && row["layer"] == "WrappedBase")
            parameter.Add(new XAttribute("isLoop", true));
        // Without a mode in the motion neither attribute is written, so the override is never on
        // without a value.
        if (motion.Follows is { } follows)
            parameter.Add(new XAttribute("overrideApplyTrackingMode", true), new XAttribute("applyTrackingMode", follows));
        // An empty "from" means that nothing is moved, and "to", "seconds" and "moves" are then
        // not read. Once it is filled, "seconds" must be a number, or parsing throws.
        if (row["from"] != "")
        {
            parameter.Add(new XAttribute("isRootTween", true));
            parameter.Add(
                new XElement(
                    "RootTweenController",
                    new XAttribute("startPos", row["from"]),
                    new XAttribute("endPos", row["to"]),
                    new XAttribute("time", float.Parse(row["seconds"], CultureInfo.InvariantCulture)),
                    new XAttribute("target", row["moves"]) // never the avatar itself, which is placed by its pose
                )
            );
        }
        return parameter;
    }
}
