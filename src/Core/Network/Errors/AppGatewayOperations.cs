using System.Diagnostics.CodeAnalysis;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.Core;

/// <summary>What the gateway may ask the program to do besides reporting an error.</summary>
public static class AppGatewayOperationName
{
    public const string ThirdPartyUnregister = "3rdPartyUnregister";
    public const string CreateAvatar = "CreateAvatar";
    public const string ShowViewingInstruction = "ShowViewingInstruction";
    public const string ShowMaintenanceWindow = "ShowMaintenanceWindow";
    public const string RequireApproveAgreement = "RequireApproveAgreement";
}

/// <summary>The period of a server maintenance.</summary>
public readonly record struct OperationShowMaintenanceWindow(uint Id, DateTimeOffset StartTime, DateTimeOffset EndTime)
{
    public bool InMaintenance() => InMaintenance(DateTimeOffset.UtcNow);

    public bool InMaintenance(DateTimeOffset now) => StartTime <= now && now < EndTime;
}

public static class AppGatewayOperationUtility
{
    /// <summary>The first operation of exactly this name.</summary>
    public static bool TryGetOperationByName(
        IEnumerable<AppGatewayOperation>? operations,
        string targetName,
        [NotNullWhen(true)] out AppGatewayOperation? value
    )
    {
        value = operations?.FirstOrDefault(operation => operation.Name == targetName);
        return value is not null;
    }

    /// <summary>The details as a record; its default value when they aren't a JSON object.</summary>
    public static T? ParseParam<T>(JsonNode? param) => param is JsonObject details ? details.Deserialize<T>(JsonSerializerOptions.Web) : default;
}
