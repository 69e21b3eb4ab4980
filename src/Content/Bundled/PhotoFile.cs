/*
 * Reads the settings of a shot from XML, has the studio photograph the model, and lays that
 * picture over an optional backdrop. The constructor already resolves the model and the backdrop,
 * since the sources depend on them. The result is either served under a path of its own or bundled
 * beside its source.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>"X.photo.xml" becomes "X.png": a photo of a model, transparent around it or in front of a backdrop, such as for a banner.</summary>
internal sealed class PhotoFile(ProjectFolder project, ModelElement photo, Palette palette, ThingStudio studio)
    : ThingPhoto(project, Xml.SourceOf(photo.Xml), ModelName.Find(project, photo.Path("model") ?? ""), studio)
{
    public const string Extension = ".photo.xml";

    private readonly string? _backdrop = photo.Path("backdrop") is { } path
        ? SourceOfPicture(project, path) ?? throw photo.Fault($"There is no SVG file for {path}.")
        : null;

    /// <summary>
    /// The palette's table counts only with a backdrop, the one thing here that is drawn with its
    /// colours.
    /// </summary>
    public override IReadOnlyList<string> Sources => _backdrop == null ? [Name] : [Name, _backdrop, Palette.Table];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var size = photo.Sizes("size", 2, 256);
        var defaults = new Shot();
        // A missing turn stays null, which is not the same as a turn of 0.
        var shot = new Shot(
            (int)size[0],
            (int)size[1],
            photo.Text("turn") == null ? null : photo.Number("turn"),
            photo.Number("rise", defaults.Rise),
            photo.Size("fill", defaults.Fill)
        );
        var shift = photo.Numbers("shift", 2, 0);
        var language = photo.Text("language");
        var servedPath = photo.Text("served");
        // All attributes are read above this check; a new one has to be read before it too.
        photo.CheckAllRead();
        using var foreground = Take(shot, photo.Fault);
        using var backdrop = _backdrop == null ? null : SvgPicture.Draw(project, _backdrop, palette, language);
        var picture = Picture.Png(
            shot.Width,
            shot.Height,
            SKColors.Transparent,
            canvas =>
            {
                // The backdrop is stretched to the whole picture, while the shift moves the model
                // alone.
                if (backdrop != null)
                    canvas.DrawBitmap(backdrop, SKRect.Create(shot.Width, shot.Height), new SKSamplingOptions(SKFilterMode.Linear));
                canvas.DrawBitmap(foreground, shift[0], shift[1], SKSamplingOptions.Default);
            }
        );
        // ChangeExtension would take off only ".xml" and leave "X.photo.png", so the whole ending
        // is cut.
        if (servedPath != null)
            output.WriteServed(servedPath, picture);
        else
            Put(output, AssetPath[..^Extension.Length] + ".png", picture);
    }
}
