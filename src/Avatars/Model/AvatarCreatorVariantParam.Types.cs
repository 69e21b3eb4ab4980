/*
 * Defines which parameters an item can have, what kind of value each holds and how an editor
 * labels them. The table Types is the single source: the lookups by value type and by label are
 * both built from it when the class is initialised. The pairs of linked sizes are listed
 * separately, and each pair is entered in both directions, so Width1 leads to Height1 and Height1
 * to Width1.
 */
namespace Tesmira.Avatars;

// What the maker of an item can set.
public sealed partial class AvatarCreatorVariantParam
{
    /// <summary>
    /// These texts are compared with the Type of a parameter, which is also written to JSON, so
    /// changing one orphans the data that holds the old text.
    /// </summary>
    public const string TypeMainTex = "MainTex";
    public const string TypeTexture1 = "Texture1";
    public const string TypeTexture2 = "Texture2";
    public const string TypeTexture3 = "Texture3";
    public const string TypeColor1 = "Color1";
    public const string TypeColor2 = "Color2";
    public const string TypeColor3 = "Color3";
    public const string TypeColor4 = "Color4";
    public const string TypeColor5 = "Color5";
    public const string TypeColor6 = "Color6";
    public const string TypeColor7 = "Color7";
    public const string TypeWidth1 = "Width1";
    public const string TypeWidth2 = "Width2";
    public const string TypeHeight1 = "Height1";
    public const string TypeHeight2 = "Height2";
    public const string TypeX1 = "X1";
    public const string TypeX2 = "X2";
    public const string TypeY1 = "Y1";
    public const string TypeY2 = "Y2";
    public const string TypeRotate1 = "Rotate1";
    public const string TypeRotate2 = "Rotate2";
    public const string TypeTilingX = "TilingX";
    public const string TypeTilingY = "TilingY";

    /// <summary>
    /// Must stay above the properties built from it, since static initialisers run in textual
    /// order. A type listed twice would make ToDictionary throw and the class unusable.
    /// </summary>
    private static readonly (string Type, ValueType Value, string Description)[] Types =
    [
        (TypeMainTex, ValueType.URL, "メイン画像"),
        (TypeTexture1, ValueType.URL, "画像1"),
        (TypeTexture2, ValueType.URL, "画像2"),
        (TypeTexture3, ValueType.URL, "画像3"),
        (TypeColor1, ValueType.RGBString, "カラー1"),
        (TypeColor2, ValueType.RGBString, "カラー2"),
        (TypeColor3, ValueType.RGBString, "カラー3"),
        (TypeColor4, ValueType.RGBString, "カラー4"),
        (TypeColor5, ValueType.RGBString, "カラー5"),
        (TypeColor6, ValueType.RGBString, "カラー6"),
        (TypeColor7, ValueType.RGBString, "カラー7"),
        (TypeWidth1, ValueType.Number, "横幅1"),
        (TypeWidth2, ValueType.Number, "横幅2"),
        (TypeHeight1, ValueType.Number, "縦幅1"),
        (TypeHeight2, ValueType.Number, "縦幅2"),
        (TypeX1, ValueType.Number, "X位置1"),
        (TypeX2, ValueType.Number, "X位置2"),
        (TypeY1, ValueType.Number, "Y位置1"),
        (TypeY2, ValueType.Number, "Y位置2"),
        (TypeRotate1, ValueType.Number, "回転1"),
        (TypeRotate2, ValueType.Number, "回転2"),
        (TypeTilingX, ValueType.Number, "横リピート"),
        (TypeTilingY, ValueType.Number, "縦リピート"),
    ];

    public enum ValueType
    {
        /// <summary>
        /// Must stay the zero value: GetValueType returns the default for a type that the table
        /// lacks.
        /// </summary>
        Unknown,
        /// <summary>
        /// The value itself is only a name, which GetImageUrl turns into an address.
        /// </summary>
        URL,
        /// <summary>
        /// GetValue reads whole numbers only, so "12" gives 12, but "1.5" or an empty text gives 0.
        /// </summary>
        Number,
        /// <summary>
        /// GetColorValue gives Color.Clear where the text can't be parsed.
        /// </summary>
        RGBString,
    }

    public static IReadOnlyDictionary<string, ValueType> TypeToValueType { get; } = Types.ToDictionary(row => row.Type, row => row.Value);

    /// <summary>The labels of an editor.</summary>
    public static IReadOnlyDictionary<string, string> TypeToDescription { get; } = Types.ToDictionary(row => row.Type, row => row.Description);

    /// <summary>For each size, the one that an editor moves with it to keep the proportions.</summary>
    public static IReadOnlyDictionary<string, string> LockPairDic { get; } =
        new[] { (TypeWidth1, TypeHeight1), (TypeWidth2, TypeHeight2), (TypeTilingX, TypeTilingY) }
            .SelectMany(pair => new[] { pair, (pair.Item2, pair.Item1) })
            .ToDictionary();
}
