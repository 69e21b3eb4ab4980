/*
 * Builds the clips and the animator controller of the fishing game for each body from the rows of
 * fishing.csv. Make computes each motion's clip once, fills it up with the tracks of the motion
 * Rest, and writes it under the path that ClipOf gives. Controller then makes the states and
 * transitions from the same rows and names the clips by the same path.
 */
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>The motions of the fishing game for both bodies, and the controllers in which a trigger starts each.</summary>
internal sealed class FishingMotion : Generator
{
    private const string Folder = "content/avatars/motion";
    private const string Target = AssetPaths.Root + "MultiGames/Vodo/Motions/";
    private const string Bundle = "avatar/fishing";

    public override IReadOnlyList<string> Sources => [Folder];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var folder = Path.Combine(project.Root, Folder);
        var rows = CsvRows.Read(Path.Combine(folder, "fishing.csv")).ToList();
        foreach (var shape in (BodyShape[])[BodyShape.F001, BodyShape.M001])
        {
            var skeleton = new BodySkeleton(shape);
            // Several rows may share a motion; without Distinct the dictionary would throw on the
            // second one.
            var clips = rows.Select(row => row["motion"])
                .Distinct()
                .ToDictionary(name => name, name => new MotionClip(Motion.Read(folder, name), skeleton).Make());
            // Computed per body, as the angles depend on the skeleton. Its elements already have a
            // parent, so adding them to a clip copies them and Rest stays complete for the next.
            var rest = new MotionClip(Motion.Read(folder, "Rest"), skeleton).Make();
            foreach (var (name, clip) in clips)
            {
                // A bone that a motion leaves out would stay as the last motion left it.
                clip.Add(rest.Elements().ExceptBy(clip.Elements().Select(TargetOf), TargetOf).ToList());
                output.WriteBundled(Bundle, ClipOf(name, shape.Code) + ".xml", Xml.Text(clip));
            }
            output.WriteBundled(Bundle, $"{Target}{shape.Code}.controller.xml", Xml.Text(Controller(rows, shape.Code)));
        }
    }

    /// <summary>
    /// Bone and member together identify a track: a clip that has only the angles of the hips still
    /// receives their position from Rest.
    /// </summary>
    private static (string, string) TargetOf(XElement track) => (track.Attribute("object")!.Value, track.Attribute("member")!.Value);

    private static string ClipOf(string motion, string body) => $"{Target}{motion}_{body}.anim";

    /// <summary>Each row is a state, named after its first trigger.</summary>
    private static XElement Controller(List<IReadOnlyDictionary<string, string>> rows, string body)
    {
        // Triggers are separated by single spaces. "then" must hold the first trigger of a row,
        // since that is what its state is called.
        var states = rows.Select(row => (Triggers: row["triggers"].Split(' '), Motion: row["motion"], Then: row["then"])).ToList();
        // Each trigger gives two transitions to its state, one without a source and one from the
        // state itself. A row with the triggers "A B" thus has four, all leading to A. FishingRod
        // blends in 0.05 seconds, other triggers in 0.15. A state with "then" also moves on
        // without a trigger, blending over 0.25.
        return new XElement(
            "AnimatorController",
            states.SelectMany(state => state.Triggers).Select(trigger => new XElement("Trigger", new XAttribute("name", trigger))),
            new XElement(
                "Layer",
                new XAttribute("name", "Base"),
                states.Select(state => new XElement(
                    "State",
                    new XAttribute("name", state.Triggers[0]),
                    new XAttribute("clip", ClipOf(state.Motion, body))
                )),
                from state in states
                from trigger in state.Triggers
                from source in (string?[])[null, state.Triggers[0]]
                select Transition(source, state.Triggers[0], new XAttribute("when", trigger), trigger == "FishingRod" ? 0.05 : 0.15),
                states.Where(state => state.Then != "").Select(state => Transition(state.Triggers[0], state.Then, new XAttribute("after", 1), 0.25))
            )
        );

        // A null source leaves out the "from" attribute altogether.
        static XElement Transition(string? from, string to, XAttribute condition, double seconds) =>
            new(
                "Transition",
                from is null ? null : new XAttribute("from", from),
                new XAttribute("to", to),
                condition,
                new XAttribute("seconds", seconds)
            );
    }
}
