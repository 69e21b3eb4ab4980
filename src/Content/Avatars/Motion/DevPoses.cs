/*
 * Writes a pose asset for each row of poses.csv and each body, then one master asset that lists
 * their names. Each pose is computed by MotionClip from a motion at the row's time.
 */
using System.Globalization;
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>The poses of the debug menu, each a moment of a motion, and their list.</summary>
internal sealed class DevPoses : Generator
{
    private const string Folder = "content/avatars/motion";
    private const string Poses = AssetPaths.Root + "Parameters/Pose/";
    private const string Bundle = "avatar/poses";

    public override IReadOnlyList<string> Sources => [Folder];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var folder = Path.Combine(project.Root, Folder);
        // Filled in writing order, all of F001 before all of M001, and the master list keeps that
        // order.
        var names = new List<string>();
        foreach (var shape in (BodyShape[])[BodyShape.F001, BodyShape.M001])
        foreach (var row in CsvRows.Read(Path.Combine(folder, "poses.csv")))
        {
            names.Add($"{row["code"]}_{shape.Code}_{row["name"]}");
            var pose = new MotionClip(Motion.Read(folder, row["motion"]), new BodySkeleton(shape)).MakePose(
                float.Parse(row["time"], CultureInfo.InvariantCulture)
            );
            // The name just added is also the file's name, so list and assets cannot differ.
            output.WriteBundled(Bundle, $"{Poses}{shape.Code}/Pose/{names[^1]}.asset.xml", Xml.Text(pose));
        }
        output.WriteBundled(
            Bundle,
            Poses + "PoseParamMaster.asset.xml",
            Xml.Text(new XElement("PoseMasterParameter", new XAttribute("poseList", string.Join(' ', names))))
        );
    }
}
