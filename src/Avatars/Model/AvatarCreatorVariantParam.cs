using System.Globalization;
using System.Text.Json.Serialization;
using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>One thing that the maker of an item has set: a picture, a colour or a number, either one for all its colours or one for each.</summary>
public sealed partial class AvatarCreatorVariantParam
{
    public AvatarCreatorVariantParam() { }

    public AvatarCreatorVariantParam(Api.VariantParam message)
    {
        Type = message.Type;
        Values = [.. message.Values];
    }

    [JsonPropertyName("type")]
    public string Type { get; set; } = "";

    [JsonPropertyName("values")]
    public List<string> Values { get; set; } = [];

    [JsonPropertyName("IsMultiParam")]
    public bool IsMultiParam => Values.Count > 1;

    public ValueType GetValueType() => TypeToValueType.GetValueOrDefault(Type);

    /// <summary>The value for a colour, counted from 1, or an empty text.</summary>
    public string GetRawValue(int colorIndex) => Values.ElementAtOrDefault(IsMultiParam ? colorIndex - 1 : 0) ?? "";

    public Color GetColorValue(int colorIndex) => Color.TryParse(GetRawValue(colorIndex), out var color) ? color : Color.Clear;

    public int GetValue(int colorIndex) => int.TryParse(GetRawValue(colorIndex), CultureInfo.InvariantCulture, out var value) ? value : 0;

    /// <summary>The address of the picture, or an empty text.</summary>
    public string GetImageUrl(int colorIndex, IConfiguration configuration) => GetImageUrl(colorIndex, configuration.StorageOriginServerUrl);

    public string GetImageUrl(int colorIndex, string gcsDomain) =>
        GetRawValue(colorIndex) is not "" and var name ? $"{gcsDomain}creator/avatar/{name}.png" : "";

    /// <summary>Sets the value of a colour, counted from 1. A single value becomes one for each colour when another than the first is set.</summary>
    public void SetValue(string value, int colorIndex, int closetColorsCount)
    {
        if (Values.Count == 0)
            Values.Add(value);
        if (colorIndex > 1 && !IsMultiParam)
            ChangeMultiParam(true, 1, closetColorsCount);
        if (colorIndex >= 1 && colorIndex <= Values.Count)
            Values[colorIndex - 1] = value;
    }

    /// <summary>Spreads the value of a colour over all colours, or keeps it as the only one.</summary>
    public void ChangeMultiParam(bool isMultiParam, int colorIndex, int closetColorsCount)
    {
        if (isMultiParam != IsMultiParam && Values.ElementAtOrDefault(colorIndex - 1) is { } value)
            Values = [.. Enumerable.Repeat(value, isMultiParam ? closetColorsCount : 1)];
    }

    public void AddColorIndex()
    {
        if (IsMultiParam && Values.Count < PartsSet.MaxColors)
            Values.Add(Values[^1]);
    }

    /// <param name="index">Counted from 1.</param>
    public void DeleteColorIndex(int index)
    {
        if (IsMultiParam && index >= 1 && index <= Values.Count)
            Values.RemoveAt(index - 1);
    }

    public AvatarCreatorVariantParam Clone() => new() { Type = Type, Values = [.. Values] };
}
