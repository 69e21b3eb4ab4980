using System.Text.Json.Nodes;

namespace Tesmira.Core;

/// <summary>How the gateway and the game server describe a failure.</summary>
public sealed class ServerErrorResponse
{
    public bool Ok { get; set; }
    public ServerErrorPayload? Payload { get; set; }

    /// <summary>What else the server asks the program to do.</summary>
    public List<AppGatewayOperation>? Operations { get; set; }
}

public sealed class ServerErrorPayload
{
    public uint ErrorCode { get; set; }

    /// <summary>For the user.</summary>
    public string? Message { get; set; }

    /// <summary>For developers.</summary>
    public string? DetailedError { get; set; }
    public string? DMessage { get; set; }
}

public sealed class AppGatewayOperation
{
    public string Name { get; set; } = "";
    public JsonNode? Param { get; set; }
}
