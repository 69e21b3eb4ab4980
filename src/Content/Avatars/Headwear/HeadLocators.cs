namespace Tesmira.Content;

/// <summary>Where things are worn on hair and face. The positions are the same for every style, so that everything fits everybody.</summary>
internal static class HeadLocators
{
    public static readonly string[] OfHair =
    [
        "ACC_FrontCenterHair",
        "ACC_FrontLeftHair",
        "ACC_FrontRightHair",
        "ACC_BackCenterHair",
        "ACC_BackLeftHair",
        "ACC_BackRightHair",
    ];

    public const string OfEyes = "ACC_CenterEye";

    /// <summary>Adds the locators to a part that carries them.</summary>
    public static PartDraft AddTo(PartDraft part, params ReadOnlySpan<string> names)
    {
        foreach (var name in names)
        {
            part.Skeleton.Add(name, "Head", Vector3.UnitX, Vector3.UnitY, PositionOf(name, part.Body.Shape));
            part.Locators.Add(name);
        }
        return part;
    }

    /// <summary>The position of a slot's locator on the finished body.</summary>
    public static Vector3 PositionOf(string slot, BodyShape body) =>
        body.FitHead(
            slot switch
            {
                _ when slot.StartsWith("ACC_FrontCenterHair") => OnHair(0, .225f, .012f),
                "ACC_FrontLeftHair" => OnHair(48, .150f, .024f),
                "ACC_FrontRightHair" => OnHair(-48, .150f, .024f),
                "ACC_BackCenterHair" => OnHair(180, .200f, .014f),
                "ACC_BackLeftHair" => OnHair(140, .170f, .020f),
                "ACC_BackRightHair" => OnHair(-140, .170f, .020f),
                _ when slot.StartsWith(OfEyes) => new(0, BodyShape.Chin + .100f, .100f),
                _ => throw new ContentException($"Nothing says where {slot} lies on a head."),
            }
        );

    private static Vector3 OnHair(float angle, float height, float rise)
    {
        var turn = angle * MathF.PI / 180;
        return HairShell.At(turn, HairShell.LengthTo(turn, height), rise);
    }
}
