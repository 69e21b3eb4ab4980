/*
 * Builds one toggle row per distinct choice and ties it both ways to the choice id in the status,
 * which the base class fills before binding.
 */
namespace Tesmira.Features;

/// <summary>A section in which the user can pick one choice. The toggles follow the answer, so at most one is on.</summary>
public sealed class FormSelectiveFormatSectionPresenter : FormSectionBasePresenter
{
    private readonly FormSelectiveFormatSectionStatus _status = new();

    [Authored]
    private readonly SceneObject _choicesRoot;

    [Authored]
    private readonly ObjectTemplate _choiceBase;

    public override FormSectionStatusBase GetSectionStatus() => _status;

    protected override Task BindAsync(FormSection section, CancellationToken cancellationToken)
    {
        // Rows sharing an id would all turn on for one answer.
        foreach (var choice in section.SectionChoices.DistinctBy(choice => choice.Id))
        {
            var row = _choiceBase.Create(_choicesRoot);
            row.Name = $"Choice{choice.Id}";
            row.GetBelow<PlainText>()!.Text = choice.Label;
            var toggle = row.Require<Toggle>();
            _status.ChoiceId.Subscribe(id => toggle.IsOn = id == choice.Id).AddTo(this);
            // Passes only changes that disagree with the status. When the answer goes from 2 to 3,
            // toggle 2 turns off while the id is already 3, so it can't reset the answer to
            // unselected.
            toggle
                .Changed.Where(isOn => isOn != (_status.ChoiceId.CurrentValue == choice.Id))
                .Subscribe(isOn => _status.SetChoiceId(isOn ? choice.Id : FormSection.Choice.UnselectedId))
                .AddTo(this);
        }
        return Task.CompletedTask;
    }
}
