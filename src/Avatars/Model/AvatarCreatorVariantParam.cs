using System.Globalization;
using System.Text.Json.Serialization;
using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>One thing that the maker of an item has set: a picture, a colour or a number, alike for all its colours or one for each.</summary>
public sealed class AvatarCreatorVariantParam
{
    public const string TypeMainTex = "MainTex";
    public const string TypeTexture1 = "Texture1";
    public const string TypeTexture2 = "Texture2";
    public const string TypeTexture3 = "Texture3";

    public AvatarCreatorVariantParam() { }

    public AvatarCreatorVariantParam(Api.VariantParam message) => (Type, Values) = (message.Type, [.. message.Values]);

    [JsonPropertyName("type")]
    public string Type { get; set; } = "";

    [JsonPropertyName("values")]
    public List<string> Values { get; set; } = [];

    [JsonPropertyName("IsMultiParam")]
    public bool IsMultiParam => Values.Count > 1;

    /// <summary>Whether the values name pictures.</summary>
    [JsonIgnore]
    public bool IsPicture => Type is TypeMainTex or TypeTexture1 or TypeTexture2 or TypeTexture3;

    /// <summary>The value for a colour, counted from 1, or an empty text.</summary>
    public string GetRawValue(int colorIndex) => Values.ElementAtOrDefault(IsMultiParam ? colorIndex - 1 : 0) ?? "";

    public Color GetColorValue(int colorIndex) => Color.TryParse(GetRawValue(colorIndex), out var color) ? color : Color.Clear;

    public int GetValue(int colorIndex) => int.TryParse(GetRawValue(colorIndex), CultureInfo.InvariantCulture, out var value) ? value : 0;

    /// <summary>Where the picture lies, or an empty text.</summary>
    public string GetImageUrl(int colorIndex, IConfiguration configuration) =>
        GetRawValue(colorIndex) is not "" and var name ? $"{configuration.StorageOriginServerUrl}creator/avatar/{name}.png" : "";
}
