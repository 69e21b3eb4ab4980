/*
 * Formats whole seconds for a text, so 125 reads 02:05 and 3600 reads 60:00.
 */
namespace Tesmira.Worlds;

/// <summary>Shows minutes and seconds.</summary>
public sealed class TimerBoard : Component
{
    [Authored]
    private readonly TextGraphic _timerText;

    public void SetTime(int seconds) => _timerText.Text = $"{seconds / 60:00}:{seconds % 60:00}";

    protected override void OnStart() => SetTime(0);
}
