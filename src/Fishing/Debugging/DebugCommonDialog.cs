/*
 * Builds sample dialogs that differ in size, priority, number of buttons and whether a tap outside
 * closes them. Each key runs `Ask`, which logs the request, numbers the dialog and hands it to
 * `CommonDialog` without awaiting it, so more can be requested before one is answered.
 */
namespace Tesmira.Fishing;

/// <summary>The keys A, S, D and W open dialogs of different kinds; R resets their count.</summary>
public sealed class DebugCommonDialog : DebugUIBase
{
    [Inject]
    private readonly CommonDialog _commonDialog;

    private int _currentCount;

    protected override void OnStart()
    {
        this.OnKey(Key.A, () => Ask("1ボタンダイアログの表示リクエスト", "1234567890111111111", true, 0, DialogSize.Small, [null]));
        this.OnKey(Key.S, () => Ask("2ボタンダイアログの表示リクエスト", "２ボタンだよ", true, 0, DialogSize.Large, [Say("OK"), Say("Cancel")]));
        this.OnKey(
            Key.D,
            () => Ask("1ボタンダイアログの表示リクエスト(後ろタップ不可)", "1ボタンだよ。背景タップは無理だよ", false, 0, DialogSize.Small, [null])
        );
        this.OnKey(
            Key.W,
            () =>
                Ask(
                    "2ボタンダイアログの表示リクエスト(優先度高い)",
                    "2ボタンだよ。背景タップは無理だよ。優先度高いよ！",
                    false,
                    3,
                    DialogSize.Middle,
                    [null, AskAgain]
                )
        );
        this.OnKey(Key.R, () => _currentCount = 0);

        void AskAgain() =>
            Ask("重要だからもう一回確認", "本当にキャンセルするの？", false, 2, DialogSize.Middle, [Say("重要だからね"), Say("重要何だけどね")]);
        // Returns an action, so the message is queued when the answer runs and not while the
        // dialog is built.
        Action Say(string line) => () => QueueMessage(line);
    }

    private void Ask(string line, string body, bool closesOutside, int priority, DialogSize size, Action?[] answers)
    {
        QueueMessage(line);
        // The number of answers gives the button pattern: `[null]` casts 1 and two entries cast 2,
        // so a null entry still counts.
        var dialog = new DialogData(
            $"{++_currentCount}のダイアログ",
            body,
            closesOutside,
            priority,
            size,
            (DialogButtonPattern)answers.Length,
            answers
        );
        _commonDialog.ShowDialog(dialog, Lifetime).Forget();
    }
}
