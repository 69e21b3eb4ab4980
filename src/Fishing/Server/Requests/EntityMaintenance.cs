namespace Tesmira.Fishing;

/// <summary>A maintenance that is announced, or on already. Its times are on the device's clock.</summary>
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
