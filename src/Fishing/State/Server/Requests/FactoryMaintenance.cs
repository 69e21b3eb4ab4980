using System.Text.Json;

namespace Tesmira.Fishing;

/// <summary>Reads the maintenance that any reply of the fishing servers may carry.</summary>
public static class FactoryMaintenance
{
    /// <summary>Null when the body has no maintenance entry.</summary>
    /// <exception cref="JsonException">The body is not a JSON object.</exception>
    public static EntityMaintenance? CreateEntityByResponse(string raw)
    {
        if (JsonSerializer.Deserialize<MaintenanceResponse>(raw, GameJson.Format)?.Maintenance is not { } body)
            return null;
        var type = Array.Find(Enum.GetValues<EntityMaintenance.MaintenanceType>(), type => type.ServerName() == body.MaintenanceType);
        var now = ObservableSystem.DefaultTimeProvider.GetUtcNow();
        return new EntityMaintenance(body.IsMaintenance, type, body.TextLangKey, now.AddSeconds(body.TimeToStart), now.AddSeconds(body.TimeToEnd));
    }

    private sealed record MaintenanceResponse(MaintenanceResponseBody? Maintenance);

    private sealed record MaintenanceResponseBody(bool IsMaintenance, string? MaintenanceType, string? TextLangKey, int TimeToStart, int TimeToEnd);
}
