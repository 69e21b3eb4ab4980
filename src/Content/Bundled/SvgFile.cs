namespace Tesmira.Content;

/// <summary>"X.svg" becomes "X.png". Its width and height are the size in pixels.</summary>
internal sealed class SvgFile(ProjectFolder project, string source, Palette palette) : BundledFile(source)
{
    public override string Settings => palette.UsedIn(project.Text(Name));

    public override void Make(ProjectFolder _, ContentOutput output)
    {
        using var picture = SvgPicture.Draw(project, Name, palette);
        Put(output, Path.ChangeExtension(AssetPath, ".png"), Picture.Png(picture));
    }
}
