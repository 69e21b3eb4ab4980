namespace Tesmira.Features;

/// <summary>Exports a look as a VRM file, from a hidden character. One at a time, so that memory stays bounded.</summary>
public sealed class AdhocVrmExportService(CharacterViewFactory characterViewFactory, ExportService exportService)
{
    private bool _isCreating;

    /// <summary>The result has no data when the look cannot be built.</summary>
    public async Task<VrmAvatarInfo> ExportAsync(
        string pumloId,
        IReadOnlyList<Part> parts,
        ExportOption exportOption,
        CancellationToken cancellationToken
    )
    {
        await App.Frame.Until(() => !_isCreating, cancellationToken);
        _isCreating = true;
        try
        {
            using var built = await characterViewFactory.CreateCharacterViewAsync(
                [.. parts.Where(part => part.Slot is not (Slot.Background or Slot.Floor))],
                null,
                cancellationToken
            );
            if (built?.CharacterView is not { } character)
                return default;
            character.Owner.Active = false;
            return new VrmAvatarInfo(
                pumloId,
                character.Original,
                await exportService.ExportVRMAsync(character.Owner, "avatar", exportOption, cancellationToken)
            );
        }
        finally
        {
            _isCreating = false;
        }
    }
}
