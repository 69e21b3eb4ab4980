namespace Tesmira.Content;

/// <summary>The VRM file that the local storage hands out for every look named "…-vrm".</summary>
internal sealed class SampleVrm : Generator
{
    public override bool RunsLast => true;

    public override IReadOnlyList<string> Sources => ["content/avatars/items.csv"];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        using var studio = new Studio(project, 64, 64);
        using var mannequin = studio.Dress("F001", "0002", "FE0003:4 Ha0004:6 SC0001 Sh0002 AH0001 DC0001");
        output.WriteServed("app_image/vrm/sample.vrm", studio.ExportVrm(mannequin, "sample"));
    }
}
