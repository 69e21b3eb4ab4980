namespace Tesmira.Fishing;

/// <summary>An announced or current maintenance. Its times are by the device's clock.</summary>
public sealed record EntityMaintenance(
    bool IsMaintenance,
    EntityMaintenance.MaintenanceType Type,
    string? TextLangKey,
    DateTimeOffset StartTime,
    DateTimeOffset EndTime
)
{
    public enum MaintenanceType
    {
        Normal,
        Permanent,
        Season,
    }
}
