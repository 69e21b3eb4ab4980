using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.Core;

/// <summary>What the host wants opened. Each kind has a class of its own, named after the type.</summary>
public sealed class LaunchOption
{
    private string _param = "";

    /// <summary>The kind, in exactly this spelling; empty opens Home.</summary>
    public string Type { get; set; } = "";

    /// <summary>The details, as the text of a JSON object.</summary>
    public string Param
    {
        get => _param;
        set
        {
            _param = value ?? "";
            ParamDictionary = _param == "" ? new Dictionary<string, object?>() : JsonParameters.Read(JsonNode.Parse(_param)!.AsObject());
        }
    }

    [JsonIgnore]
    public IReadOnlyDictionary<string, object?> ParamDictionary { get; private set; } = new Dictionary<string, object?>();

    public override string ToString() => JsonSerializer.Serialize(this);
}
