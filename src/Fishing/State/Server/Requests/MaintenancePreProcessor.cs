using System.Text.Json;

namespace Tesmira.Fishing;

/// <summary>Tells the model what a successful reply says about a maintenance, and fails the request during one.</summary>
public sealed class MaintenancePreProcessor(MaintenanceModel model) : ITextResponsePreProcessor
{
    public string Process(string rawBody)
    {
        EntityMaintenance? entity;
        try
        {
            entity = FactoryMaintenance.CreateEntityByResponse(rawBody);
        }
        catch (JsonException)
        {
            // A response that isn't JSON can't announce maintenance, so it doesn't end it either.
            return rawBody;
        }
        model.UpdateEntity(entity);
        return entity is { IsMaintenance: true } ? throw new InMaintenanceException(rawBody) : rawBody;
    }
}
