using Engine;
using Tesmira.Core;

namespace Tesmira.Content;

/// <summary>The face of each look that a new user can begin with: their icon until the program has photographed their own avatar.</summary>
internal sealed class Portraits : Generator
{
    private const int Size = 256;

    /// <summary>From fringe to chin.</summary>
    private const float Height = .34f;
    private static readonly Vector3 FromHead = new(0, .075f, 0);
    private static readonly Color Background = new(.81f, .88f, .96f);

    public override bool RunsLast => true;

    public override IReadOnlyList<string> Sources => ["content/avatars/items.csv", FirstLooks.Table];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        using var studio = new Studio(project, Size, Size);
        foreach (var (id, look) in CsvRows.Read(Path.Combine(project.Root, FirstLooks.Table)).Index())
        {
            using var mannequin = studio.Dress(look["body"], look["skin"], look["items"]);
            mannequin.Freeze(upright: false);
            mannequin.Smile(.6f);
            using var picture = studio.Photograph(mannequin.Head + FromHead, Height, -12, 2, Background);
            studio.WarmUpShaders(mannequin);
            output.WriteServed($"faces/{id}.png", Picture.Png(picture));
        }
        Localizer.Setup(region: null, language: null, deviceUtil: null); // the interface that is drawn has texts
        studio.WarmUpWindowShaders();
    }
}
