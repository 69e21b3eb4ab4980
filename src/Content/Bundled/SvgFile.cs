namespace Tesmira.Content;

/// <summary>"X.svg" becomes "X.png", as many pixels large as its width and height say.</summary>
internal sealed class SvgFile(ProjectFolder project, string source, Palette palette) : BundledFile(source)
{
    public override string Settings => palette.UsedIn(project.Text(Name));

    public override void Make(ProjectFolder _, ContentOutput output)
    {
        using var picture = SvgPicture.Draw(project, Name, palette);
        Put(output, Path.ChangeExtension(AssetPath, ".png"), Picture.Png(picture));
    }
}
