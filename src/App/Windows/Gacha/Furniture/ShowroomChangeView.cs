/*
 * Rebuilds the row of buttons at each Setup and reports a click as an index that counts from 0,
 * while names and labels count from 1. A click does not move the selection mark: that takes
 * another Setup with the new index.
 */
namespace Tesmira.Features;

/// <summary>A numbered button for each showroom; hidden where there is nothing to choose.</summary>
public sealed class ShowroomChangeView : Component
{
    private readonly Subject<int> _onChosen = new();

    [Authored("Showrooms")]
    private readonly SceneObject _content;

    [Authored]
    private readonly ObjectTemplate _buttonTemplate;

    public Observable<int> OnClickShowroomChangeButton => _onChosen;

    public void Setup(int num, int selectedIndex)
    {
        Owner.Active = num > 1;
        _content.DestroyChildren();
        foreach (var index in Enumerable.Range(0, num))
        {
            var button = _buttonTemplate.Create(_content);
            // An index out of range falls back to the first showroom: of 3, both -1 and 5 select
            // 0.
            var isSelected = index == (selectedIndex < num ? Math.Max(selectedIndex, 0) : 0);
            button.Name = $"Showroom{index + 1}";
            button.Find("Selected")!.Active = isSelected;
            foreach (var number in button.GetAllBelow<TextGraphic>(inactiveToo: true))
                number.Text = $"{index + 1}";
            button.Require<Button>().Clicked.Where(_ => !isSelected).Subscribe(_ => _onChosen.OnNext(index)).AddTo(button);
        }
    }
}
