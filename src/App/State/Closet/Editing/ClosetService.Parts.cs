namespace Tesmira.Features;

// The edited look as parts, for the stage.
public sealed partial class ClosetService
{
    private readonly Subject<Unit> _edited = new();
    private bool _isEditing;

    /// <summary>The parts that the avatar is to wear, now and after every edit. Never a half-changed look.</summary>
    public Observable<AvatarPartsWithInfo> SelectedParts =>
        _edited.Prepend(Unit.Default).Where(_ => _partsMasterService.Master is not null).Select(_ => CreateValidatedParts());

    private IDisposable FollowEdits() =>
        Observable
            .Merge(
                _worn.AsUnitObservable(),
                _textures.AsUnitObservable(),
                _adjustments.AsUnitObservable(),
                _skinColor.AsUnitObservable(),
                SelectedOriginal.AsUnitObservable(),
                SelectedBustSize.AsUnitObservable(),
                SelectedTall.AsUnitObservable()
            )
            .Where(_ => !_isEditing && _partsMasterService.Master is not null)
            .Subscribe(_ => BatchEdit(static () => { }));

    /// <summary>Makes the changes, replaces worn items that don't fit the body, and only then notifies the stage.</summary>
    private void BatchEdit(Action change)
    {
        _isEditing = true;
        try
        {
            change();
            var worn = _worn.Value.ToList();
            var textures = _textures.Value.ToList();
            if (ClosetUtil.ConvertOriginalIfNeeded(Master, worn, SelectedOriginal.Value, textures))
            {
                _textures.Value = textures;
                _worn.Value = worn;
                UpdateCatalogueFlags();
            }
        }
        finally
        {
            _isEditing = false;
        }
        _edited.OnNext(Unit.Default);
    }

    private AvatarPartsWithInfo CreateValidatedParts()
    {
        if (_worn.Value.Count == 0 || _textures.Value.Count == 0)
            return default;
        var chosen = _worn.Value.SelectMany(PartsOf).ToList();
        var defaults = Master.GetPartListById(Slot.DefaultPartsIdDictionary(SelectedOriginal.Value).Select(static slot => slot.Value));
        // A mixed skin colour is named by its value, but the head's texture is found by a name of the palette.
        var skin = _skinColor.Value;
        var parts = Part.FillSkinColorAndBodyShape(
            defaults.Where(part => Part.GetPartBySlot(part.Slot, chosen) is null).Concat(chosen),
            skin.TextureName.StartsWith('#') ? SelectColor.OriginalSelection(skin.BarColor, "0002") : skin,
            SelectedBustSize.Value,
            SelectedTall.Value
        );
        return new AvatarPartsWithInfo(GetCurrentAvatarName(), SelectedId, parts);
    }

    private IEnumerable<Part> PartsOf(PartsSet set)
    {
        if (FindTextureOf(set) is not { } color)
            return [];
        var adjusted = set.AdjusterSettings.IsAdjustable ? _adjustments.Value.FirstOrDefault(entry => entry.PartsSetId == set.Id) : null;
        return set.Parts.Select(part =>
            part.Colored(color.Texture) with
            {
                PartsSetId = set.Id,
                AdjustedTransform = adjusted ?? part.AdjustedTransform,
            }
        );
    }
}
