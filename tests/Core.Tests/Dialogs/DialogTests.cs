/*
 * Plays a user in front of real dialogs, with simulated taps, keys and time. A test makes its own
 * DialogStage, shows a dialog, which gives a task for the answer, lets time pass and then acts;
 * Finish runs the app until the task ends. The waits are part of what is tested: a dialog ignores
 * input just after it opens, answers only after it has faded, and some keys take effect after a
 * delay. Changing a number of seconds can therefore change which rule a test checks. Here App is
 * the engine's own class, while stage.App is the test driver.
 */
namespace Tesmira.Core;

public class DialogTests
{
    [Fact]
    public void Only_the_first_tap_counts_and_the_result_is_returned_after_the_dialog_has_faded()
    {
        using var stage = new DialogStage();
        var dialog = stage.Factory.MakeConfirmDialog();
        dialog.SetupButton("保存");
        var answer = dialog.ShowDialogAsync("保存しますか？", false, CancellationToken.None);
        // Time for the dialog to open and to accept input; an earlier tap might be ignored.
        stage.App.Seconds(0.5f);
        stage.App.Tap("OkButton");
        // The dialog can still be seen while it fades, but its answer is fixed by the first tap,
        // so this must not turn true into false.
        stage.App.Tap("CancelButton");
        stage.App.Seconds(0.2f);
        // After 0.2 seconds the dialog is still fading, and the caller must not go on yet.
        Assert.False(answer.IsCompleted);
        Assert.True(stage.App.Finish(answer));
        stage.App.Frames();
        Assert.False(ScreenTouchBlock.IsAnyOpen);
    }

    /// <summary>
    /// Right lights the OK button and Left the cancel button, so Enter gives true or false
    /// accordingly. Escape cancels even when OK is lit.
    /// </summary>
    [Theory]
    [InlineData(Key.Escape, ButtonHighlight.Right, false)]
    [InlineData(Key.Enter, ButtonHighlight.Right, true)]
    [InlineData(Key.Enter, ButtonHighlight.Left, false)]
    public void Escape_cancels_and_Enter_presses_the_highlighted_button(Key key, ButtonHighlight lit, bool expected)
    {
        using var stage = new DialogStage();
        var dialog = stage.Factory.MakeConfirmDialog();
        dialog.SetupButton("Leave", "Keep editing", lit);
        var answer = dialog.ShowDialogAsync("Leave without saving?", false, CancellationToken.None);
        stage.App.Seconds(0.2f);
        stage.App.Press(Key.Enter); // was meant for what was there before
        stage.App.Seconds(0.5f);
        // The Enter at 0.2 seconds came too early and was ignored; otherwise the fade would have
        // ended by now and the answer would be there.
        Assert.False(answer.IsCompleted);
        stage.App.Press(key);
        Assert.Equal(expected, stage.App.Finish(answer));
    }

    [Fact]
    public void Enter_after_letters_that_a_question_has_swallowed_does_not_answer_it()
    {
        using var stage = new DialogStage();
        var answer = stage.Factory.MakeConfirmDialog().ShowDialogAsync("May Ben join?", false, CancellationToken.None);
        stage.App.Seconds(1);
        stage.App.Press(Key.H);
        stage.App.Press(Key.I);
        // Follows the letters at once, so it is taken as the end of a text that the user believed
        // to be writing, not as a yes.
        stage.App.Press(Key.Enter);
        stage.App.Seconds(2);
        Assert.False(answer.IsCompleted);

        // After two quiet seconds the same key counts as an answer.
        stage.App.Press(Key.Enter);
        Assert.True(stage.App.Finish(answer));

        stage.App.Press(Key.W); // steers an avatar, so it is not lost
        answer = stage.Factory.MakeConfirmDialog().ShowDialogAsync("May Ann join?", false, CancellationToken.None);
        stage.App.Seconds(1);
        stage.App.Press(Key.Enter);
        Assert.True(stage.App.Finish(answer));
    }

    [Fact]
    public void Enter_right_after_Escape_means_what_is_behind_the_dialog()
    {
        using var stage = new DialogStage();
        // Collects the presses of Return that no dialog has used.
        using var free = BackKeyHelper.FreeReturns.ToLiveList();
        var dialog = stage.Factory.MakeConfirmDialog();
        dialog.SetupButton("Leave", "Stay", ButtonHighlight.Right);
        var answer = dialog.ShowDialogAsync("Leave this stream?", false, CancellationToken.None);
        stage.App.Seconds(0.7f);
        stage.App.Press(Key.Escape);
        // The Escape has already decided for the dialog, which is still fading. The lit button is
        // "Leave", so a dialog that still listened would be in danger of answering true.
        stage.App.Press(Key.Enter);
        Assert.Single(free);
        Assert.False(stage.App.Finish(answer));
    }

    /// <summary>
    /// The click comes in the same moment as the Escape or 0.3 seconds later, both times while the
    /// dialog still fades.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(0.3f)]
    public void A_click_right_after_Escape_means_what_is_behind_the_dialog_but_pays_for_nothing(float seconds)
    {
        using var stage = new DialogStage();
        var sheet = App.Assets.Load<ObjectTemplate>("Look/PlainButton")!.Create(stage.Get<UIManager>().LowCanvas);
        var clicks = new List<bool>();
        // Notes for each click whether it counts as made while leaving, so a handler can tell such
        // a click from an ordinary one.
        sheet.Require<Button>().ClickedOrBackKey().Subscribe(_ => clicks.Add(BackKeyHelper.IsLeaving(sheet)));
        stage.App.Seconds(0.1f);
        var answer = stage.Factory.MakeConfirmDialog().ShowDialogAsync("Draw for 150 coins?", false, CancellationToken.None);
        stage.App.Seconds(0.7f);
        // The dialog is open and covers the sheet, so this tap must leave no entry in the list of
        // clicks.
        stage.App.Tap(sheet.Rect.OnScreen().Center);
        stage.App.Press(Key.Escape);
        stage.App.Seconds(seconds);
        Assert.False(answer.IsCompleted);

        // The dialog no longer holds the tap back although it has not answered yet. The click
        // arrives, marked as leaving.
        stage.App.Tap(sheet.Rect.OnScreen().Center);
        Assert.False(stage.App.Finish(answer));
        stage.App.Seconds(0.5f);
        stage.App.Tap(sheet.Rect.OnScreen().Center);
        // The second entry is the tap half a second after the answer, which is an ordinary click
        // again.
        Assert.Equal([true, false], clicks);
    }

    [Fact]
    public void Two_presses_of_Escape_close_two_dialogs()
    {
        using var stage = new DialogStage();
        var below = stage.Factory.MakeConfirmDialog().ShowDialogAsync("Leave without saving?", false, CancellationToken.None);
        stage.App.Seconds(0.7f);
        var above = stage.Factory.MakeSubTextDialog();
        above.ShowDialog("Draw?", "150 coins", null, null, false);
        stage.App.Seconds(0.7f);
        stage.App.Press(Key.Escape);
        // Shorter than the time for which some returns are held back. The second press must still
        // reach the lower dialog and not be dropped as a double press.
        stage.App.Seconds(0.3f);
        stage.App.Press(Key.Escape);
        Assert.False(stage.App.Finish(below));
    }

    [Fact]
    public void A_second_dialog_of_a_class_waits_for_the_first_and_others_do_not()
    {
        using var stage = new DialogStage();
        var first = stage.Factory.MakeNoticeDialog().ShowDialogAsync("一つ目", "", false, CancellationToken.None);
        // The same class as the first, so it queues behind it. The question below is of another
        // class and opens at once.
        var second = stage.Factory.MakeNoticeDialog().ShowDialogAsync("二つ目", "", false, CancellationToken.None);
        var question = stage.Factory.MakeConfirmDialog().ShowDialogAsync("質問", false, CancellationToken.None);
        stage.App.Seconds(0.5f);
        stage.App.Tap("CancelButton");
        Assert.False(stage.App.Finish(question));
        stage.App.Tap("OkButton");
        stage.App.Finish(first);
        // The tap on OK answered the first notice alone; the second had not been opened for it.
        Assert.False(second.IsCompleted);
        // Now the second notice has appeared and accepts input.
        stage.App.Seconds(0.5f);
        stage.App.Tap("OkButton");
        stage.App.Finish(second);
    }

    [Fact]
    public void A_dialog_that_is_cancelled_or_destroyed_no_longer_blocks_touches()
    {
        using var stage = new DialogStage();
        using var cancel = new CancellationTokenSource();
        var cancelled = stage.Factory.MakeConfirmDialog().ShowDialogAsync("質問", false, cancel.Token);
        // Waits behind the dialog above and has not been shown. Cancelling must end both tasks,
        // the shown one and the queued one.
        var waiting = stage.Factory.MakeConfirmDialog().ShowDialogAsync("もう一つ", false, cancel.Token);
        stage.App.Seconds(0.5f);
        cancel.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => stage.App.Finish(cancelled));
        Assert.ThrowsAny<OperationCanceledException>(() => stage.App.Finish(waiting));
        stage.App.Frames();
        Assert.False(ScreenTouchBlock.IsAnyOpen);

        var dialog = stage.Factory.MakeConfirmDialog();
        var destroyed = dialog.ShowDialogAsync("質問", false, CancellationToken.None);
        stage.App.Seconds(0.5f);
        // Destroys the object without closing the dialog. The task must still end, and both the
        // touch block and the name in the UICounter must go, or the app would stay locked.
        dialog.Owner.Destroy();
        Assert.ThrowsAny<OperationCanceledException>(() => stage.App.Finish(destroyed));
        stage.App.Frames();
        Assert.False(ScreenTouchBlock.IsAnyOpen || stage.Get<UICounter>().ContainsUIName(nameof(ConfirmDialog)));
    }

    [Fact]
    public void A_tap_that_was_meant_for_a_question_that_has_just_been_cancelled_hits_nothing_else()
    {
        using var stage = new DialogStage();
        using var cancel = new CancellationTokenSource();
        var field = App.Assets.Load<ObjectTemplate>("Look/TextField")!.Create(stage.Get<UIManager>().LowCanvas).Require<InputField>();
        var answer = stage.Factory.MakeConfirmDialog().ShowDialogAsync("May Ben join?", false, cancel.Token);
        stage.App.Seconds(1);
        cancel.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => stage.App.Finish(answer));
        stage.App.Frames();
        // The question is gone, but the finger was already on its way to it. The tap is swallowed
        // and no field opens for editing.
        stage.App.Tap(field.Owner.Rect.OnScreen().Center);
        Assert.Null(App.Ui.EditedField);
        stage.App.Seconds(1);
        // A second later the same tap on the same place works.
        stage.App.Tap(field.Owner.Rect.OnScreen().Center);
        Assert.Same(field, App.Ui.EditedField);
    }

    [Fact]
    public void A_dialog_that_may_not_close_answers_and_stays()
    {
        using var stage = new DialogStage();
        // With true as the third argument the dialog stays open after its answer.
        var answer = stage.Factory.MakeNoticeDialog().ShowDialogAsync("更新してください。", "", true, CancellationToken.None);
        stage.App.Seconds(0.5f);
        stage.App.Tap("OkButton");
        stage.App.Finish(answer);
        stage.App.Seconds(1);
        // The answer has been given, yet the dialog still blocks what lies behind it.
        Assert.True(ScreenTouchBlock.IsAnyOpen);
    }

    [Fact]
    public void The_back_key_closes_a_window_that_waits_under_the_cover_and_the_cover_goes_with_it()
    {
        using var stage = new DialogStage();
        var cover = stage.Get<LoadingCover>();
        var window = App.Assets.Load<ObjectTemplate>("Look/Header")!.Create(stage.Get<UIManager>().LowCanvas);
        var closed = 0;
        window
            .GetBelow<TopBar>()!
            .Back.Subscribe(_ =>
            {
                closed++;
                window.Destroy();
            });
        // The inner task has no end of its own. Only the end of the window's lifetime stops the
        // waiting, which is how closing the window takes the cover away.
        var answer = cover.ShowWhileAsync(new TaskCompletionSource<int>().Task.WaitAsync(window.Lifetime));
        stage.App.Frames();
        stage.App.Tap(new Vector2(36, 639));
        // The cover has stopped the tap, so the window is still open and the cover still shown.
        Assert.Equal((0, true), (closed, cover.IsShown));

        // The back key passes the cover. The second press must not close anything again, so closed
        // stays at 1.
        stage.App.Press(Key.Escape);
        stage.App.Press(Key.Escape);
        Assert.ThrowsAny<OperationCanceledException>(() => stage.App.Finish(answer));
        Assert.Equal((1, false), (closed, cover.IsShown));
    }

    [Fact]
    public void The_back_key_ends_typing_first_and_a_hasty_double_press_leads_back_once()
    {
        using var stage = new DialogStage();
        var canvas = stage.Get<UIManager>().MiddleCanvas;
        var backs = 0;
        App.Assets.Load<ObjectTemplate>("Look/Header")!.Create(canvas).GetBelow<TopBar>()!.Back.Subscribe(_ => backs++);
        var field = new SceneObject("Field", canvas).Add<InputField>();
        field.Label = new SceneObject("Label", field.Owner).Add<PlainText>();
        App.Ui.Focus = field.Owner;

        // The field has the focus, so this press ends the typing and does not lead back.
        stage.App.Press(Key.Escape);
        stage.App.Seconds(0.5f);
        Assert.Equal((0, null), (backs, App.Ui.Focus));
        // A long press and another one 0.1 seconds after it are taken together as one wish to go
        // back.
        stage.App.Press(Key.Escape, holdSeconds: 1);
        stage.App.Seconds(0.1f);
        stage.App.Press(Key.Escape);
        stage.App.Seconds(0.2f);
        // The way back is delayed until the double press is over; it follows within the next half
        // second.
        Assert.Equal(0, backs);
        stage.App.Seconds(0.5f);
        Assert.Equal(1, backs);
    }

    [Fact]
    public void The_back_key_leads_back_once_though_a_frame_is_slow()
    {
        using var stage = new DialogStage();
        var backs = 0;
        App.Assets.Load<ObjectTemplate>("Look/Header")!.Create(stage.Get<UIManager>().MiddleCanvas).GetBelow<TopBar>()!.Back.Subscribe(_ => backs++);

        // Press and release fall into one frame of 0.3 seconds. Neither may the press be missed
        // nor the delay after it lead back a second time.
        stage.App.PressInSlowFrame(Key.Escape, 0.3f);
        stage.App.Seconds(1);

        Assert.Equal(1, backs);
    }

    [Fact]
    public void The_back_key_closes_the_topmost_window_even_while_it_pops_up()
    {
        using var stage = new DialogStage();
        var canvas = stage.Get<UIManager>().MiddleCanvas;
        var closed = new List<string>();
        foreach (var name in new[] { "Window", "Question" })
        {
            var button = App.Assets.Load<ObjectTemplate>("Look/PlainButton")!.Create(canvas);
            button.Require<Button>().ClickedOrBackKey().Subscribe(_ => closed.Add(name));
            // A scale of zero is how a window looks at the start of popping up. It cannot be seen
            // yet but is already the topmost.
            button.LocalScale = name == "Question" ? Vector3.Zero : Vector3.One;
            stage.App.Frames();
        }

        // Pressed while the question has no size. Looking for a visible target would wrongly find
        // the window below it.
        stage.App.Press(Key.Escape);
        canvas.Children.Last().LocalScale = Vector3.One;
        stage.App.Seconds(0.5f);

        Assert.Equal(["Question"], closed);
    }

    [Fact]
    public void Keys_go_to_the_sheet_that_lies_over_a_question_though_the_question_came_later()
    {
        using var stage = new DialogStage();
        var host = new SceneObject("Host");
        // The Host layer lies above the dialogs, so the sheet covers the question although it was
        // created first.
        host.Add<Canvas>().Layer = UiLayer.Host;
        var sheet = new SceneObject("Sheet", host);
        sheet.Add<HitArea>();
        sheet.Rect.SetAnchorStretch();
        var closings = 0;
        sheet.Add<BackKeyTarget>().Presses.Subscribe(_ => closings++);
        stage.App.Seconds(0.1f);
        var answer = stage.Factory.MakeConfirmDialog().ShowDialogAsync("Let them in?", false, CancellationToken.None);
        stage.App.Seconds(1);

        // Enter must not reach the hidden question, and the Escape after it closes the sheet
        // instead of cancelling the question.
        stage.App.Press(Key.Enter);
        stage.App.Press(Key.Escape);
        stage.App.Seconds(1);
        Assert.Equal((1, false), (closings, answer.IsCompleted));

        // A sheet that is switched off takes no keys, so the question gets the Enter.
        sheet.Active = false;
        stage.App.Press(Key.Enter);
        Assert.True(stage.App.Finish(answer));
    }

    [Fact]
    public void While_a_call_rings_Return_and_the_back_key_go_to_what_the_user_has_opened()
    {
        using var stage = new DialogStage();
        var declines = 0;
        var home = new SceneObject("Home").Add<BackKeyTarget>();
        // Marks home as the place itself. That puts it behind the call for the back key, even when
        // it has opened later.
        home.IsOfPlace = true;
        var window = new SceneObject("Closet");
        window.Add<Canvas>().Layer = UiLayer.Window;
        window
            .Add<BackKeyTarget>()
            .Presses.Subscribe(_ =>
            {
                window.Destroy();
                // Home appears again, and so opens later than the call.
                home.Owner.Active = true;
            });
        home.Owner.Active = false;
        var answer = stage.Factory.MakeConfirmDialog().ShowDialogAsync("Choose your color", false, CancellationToken.None);
        stage.App.Seconds(1);
        var host = new SceneObject("Host");
        host.Add<Canvas>().Layer = UiLayer.Host;
        var call = new SceneObject("Call", host).Add<BackKeyTarget>();
        // Marks the call as something that may wait: what the user opened gets the key first.
        call.IsOptional = true;
        call.Presses.Subscribe(_ => declines++);
        new SceneObject("Join", call.Owner).Add<HitArea>();
        stage.App.Seconds(1);
        stage.App.Press(Key.Enter);
        // The question is answered by Return although the call lies above it.
        Assert.True(stage.App.Finish(answer));

        // Something comes by itself before the press takes effect.
        stage.App.Press(Key.Escape);
        // Drops the press that is still pending, because the user could not have meant what has
        // just appeared. The window stays and the call is not declined.
        App.Ui.GuardFirstMoment();
        stage.App.Seconds(2);
        Assert.Equal((true, 0), (window != null, declines));
        // This press goes to the window the user has opened and not to the ringing call. After
        // Destroy the variable compares equal to null, though it is not assigned again.
        stage.App.Press(Key.Escape);
        stage.App.Seconds(1);
        Assert.True(window == null);
        Assert.Equal(0, declines);

        // With the window gone, home and the call are left, and the call is the one that gets the
        // press.
        stage.App.Press(Key.Escape);
        stage.App.Seconds(1);
        Assert.Equal(1, declines);
    }

    [Fact]
    public void What_comes_by_itself_waits_while_the_user_answers_a_question_or_writes()
    {
        using var stage = new DialogStage();
        var answer = stage.Factory.MakeConfirmDialog().ShowDialogAsync("Leave?", false, CancellationToken.None);
        stage.App.Seconds(1);
        var turn = Interruption.WaitForTurnAsync(CancellationToken.None);
        stage.App.Seconds(1);
        // The question is still open, so nothing else may come up now.
        Assert.False(turn.IsCompleted);
        stage.App.Press(Key.Escape);
        // The dialog fades out, and only then does its answer count.
        stage.App.Seconds(0.5f);
        Assert.False(turn.IsCompleted);
        stage.App.Finish(answer);
        stage.App.Finish(turn);

        var field = App.Assets.Load<ObjectTemplate>("Look/TextField")!.Create(stage.Get<UIManager>().LowCanvas).Require<InputField>();
        App.Ui.Focus = field.Owner;
        stage.App.Type("Hel");
        turn = Interruption.WaitForTurnAsync(CancellationToken.None);
        stage.App.Seconds(1);
        // A text that has been begun in the focused field holds the turn back as an open question
        // does.
        Assert.False(turn.IsCompleted);
        // Leaving the field ends the writing, and the turn follows.
        App.Ui.Focus = null;
        stage.App.Finish(turn);

        // Any component that implements IKeepsUserBusy can hold the turn back; this one starts as
        // busy.
        var match = new SceneObject("Match").Add<Match>();
        turn = Interruption.WaitForTurnAsync(CancellationToken.None);
        stage.App.Seconds(1);
        Assert.False(turn.IsCompleted);
        match.IsUserBusy = false;
        stage.App.Finish(turn);
    }

    [Fact]
    public void What_comes_by_itself_is_not_answered_by_taps_and_keys_that_were_meant_for_something_else()
    {
        using var stage = new DialogStage();
        var field = App.Assets.Load<ObjectTemplate>("Look/TextField")!.Create(stage.Get<UIManager>().LowCanvas).Require<InputField>();
        App.Ui.Focus = field.Owner;
        // Deleting counts as writing too, even though the field stays empty.
        stage.App.Press(Key.Backspace);
        var turn = Interruption.WaitForTurnAsync(CancellationToken.None);
        // Four seconds after the last key are not enough. The turn comes later by itself, without
        // the field losing its focus.
        stage.App.Seconds(4);
        Assert.False(turn.IsCompleted);
        stage.App.Finish(turn);
        var dialog = stage.Factory.MakeConfirmDialog();
        var answer = dialog.ShowDialogAsync("May Ben join?", false, CancellationToken.None);
        stage.App.Seconds(0.6f);
        for (var letter = 0; letter < 5; letter++)
        {
            // The question is open, but the letters still go to the field, as the text at the end
            // shows. Each one also puts off the moment at which the question accepts an answer.
            stage.App.Type("a");
            stage.App.Press(Key.A);
            stage.App.Seconds(0.2f);
        }
        // Enter, the tap on OK and Escape all follow the last letter closely, so none of them may
        // answer the question.
        stage.App.Press(Key.Enter);
        stage.App.Tap(dialog.Owner.Find("OkButton")!.Rect.OnScreen().Center);
        stage.App.Seconds(0.2f);
        stage.App.Press(Key.Escape);
        // Longer than the fade, so an answer taken by mistake would show up in the next check.
        stage.App.Seconds(1.2f);
        Assert.False(answer.IsCompleted);
        Assert.Equal("aaaaa", field.Text);

        // The user has paused long enough now, and the same key answers.
        stage.App.Press(Key.Enter);
        Assert.True(stage.App.Finish(answer));
    }

    [Fact]
    public void What_is_no_longer_due_after_its_wait_holds_no_tap_back()
    {
        using var stage = new DialogStage();
        var field = App.Assets.Load<ObjectTemplate>("Look/TextField")!.Create(stage.Get<UIManager>().LowCanvas).Require<InputField>();
        // When the turn comes, isStillDue says no and the result is false, so the caller shows
        // nothing.
        Assert.False(stage.App.Finish(Interruption.WaitForTurnAsync(CancellationToken.None, isStillDue: static () => false)));
        // A granted turn may shield what appears next from stray taps. Here nothing appears, so
        // this tap has to reach the field at once.
        stage.App.Tap(field.Owner.Rect.OnScreen().Center);
        Assert.Same(field, App.Ui.EditedField);
    }

    [Fact]
    public void Text_that_an_input_method_still_composes_holds_back_a_call_for_a_moment_and_a_question_for_longer()
    {
        using var stage = new DialogStage();
        App.Ui.Focus = App.Assets.Load<ObjectTemplate>("Look/TextField")!.Create(stage.Get<UIManager>().LowCanvas);
        // A field that merely has the focus does not count as typing.
        stage.App.Seconds(6);
        Assert.False(Interruption.IsTyping);
        stage.App.Compose("か");
        Assert.True(Interruption.IsTyping);
        stage.App.Seconds(6);
        // After six seconds the unfinished text no longer counts as typing, but still as writing.
        // The two have separate limits, so an urgent call can come before a question may.
        Assert.False(Interruption.IsTyping);
        Assert.True(Interruption.IsWriting);
    }

    [Fact]
    public void Of_several_that_wait_for_their_turn_each_comes_alone()
    {
        using var stage = new DialogStage();
        var answer = stage.Factory.MakeConfirmDialog().ShowDialogAsync("Leave?", false, CancellationToken.None);
        // The two dialogs are of different classes, so the queue for each class would not keep
        // them apart; only the turns do.
        var reward = ShowInTurnAsync(stage.Factory.MakeImageNoticeDialog);
        var notice = ShowInTurnAsync(stage.Factory.MakeNoticeDialog);
        stage.App.Seconds(1);
        stage.App.Press(Key.Escape);
        stage.App.Finish(answer);
        stage.App.Seconds(1);
        // One touch block means one open dialog: the second has not even been made.
        Assert.Single(App.Scene.GetAll<ScreenTouchBlock>());

        stage.App.Press(Key.Escape);
        stage.App.Finish(reward);
        Assert.False(notice.IsCompleted);
        // Time for the second dialog to get its turn, open and accept the next Escape.
        stage.App.Seconds(1);
        stage.App.Press(Key.Escape);
        stage.App.Finish(notice);

        static async Task ShowInTurnAsync(Func<NoticeDialog> make)
        {
            await Interruption.WaitForTurnAsync(CancellationToken.None);
            // The dialog is made after the wait and not before, because a dialog blocks touches as
            // soon as it is made.
            await make().ShowDialogAsync("Hello!", "", false, CancellationToken.None);
        }
    }

    [Fact]
    public void Either_button_can_be_highlighted()
    {
        using var stage = new DialogStage();
        // Keeps its buttons without a call of SetupButton, so it shows the default, which is the
        // highlight on OK.
        var usual = stage.Factory.MakeConfirmDialog();
        var careful = stage.Factory.MakeConfirmDialog();
        careful.SetupButton("消す", "残す", ButtonHighlight.Left);
        // Takes in the inactive graphics as well, so a highlight made by switching objects on and
        // off is compared too.
        Color[] ColorsOf(ConfirmDialog dialog, string button) =>
            [.. dialog.Owner.Find(button)!.GetAllBelow<Graphic>(inactiveToo: true).Select(graphic => graphic.Color)];
        Assert.Equal(ColorsOf(usual, "OkButton"), ColorsOf(careful, "CancelButton"));
        Assert.Equal(ColorsOf(usual, "CancelButton"), ColorsOf(careful, "OkButton"));
    }

    /// <summary>
    /// Each row is a pair of answers used together. In the rows that discard, delete or leave
    /// something, the highlight is on the left, the cancel button, so a hasty Enter does no harm.
    /// </summary>
    [Theory]
    [InlineData(ButtonHighlight.Left, Label.CommonLeave, Label.CommonKeepEditing)]
    [InlineData(ButtonHighlight.Left, Label.ClosetConfirmLookResetDialogOk, Label.CommonKeepEditing)]
    [InlineData(ButtonHighlight.Left, Label.ClosetAvatarLookChangeDialogOk, Label.CommonKeepEditing)]
    [InlineData(ButtonHighlight.Left, Label.ClosetDiscardAndAddLook, Label.CommonKeepEditing)]
    [InlineData(ButtonHighlight.Left, Label.ClosetAvatarLookDeleteDialogOk, Label.CommonCancel)]
    [InlineData(ButtonHighlight.Left, Label.RoomDecorationDialogPutAwayAllBody, Label.CommonCancel)]
    [InlineData(ButtonHighlight.Left, Label.CommonEnd, Label.HostQuitStay)]
    [InlineData(ButtonHighlight.Left, Label.LiveExit, Label.CommonCancel)]
    [InlineData(ButtonHighlight.Right, Label.AvatarHomeLiveRestart, Label.CommonCancel)]
    [InlineData(ButtonHighlight.Right, Label.DownloadStart, Label.CommonCancel)]
    [InlineData(ButtonHighlight.Right, Label.LivePrepareStart, Label.CommonCancel)]
    [InlineData(ButtonHighlight.Right, Label.LivePrepareTestStart, Label.CommonCancel)]
    [InlineData(ButtonHighlight.Right, Label.ProfileBlock, Label.CommonCancel)]
    [InlineData(ButtonHighlight.Right, Label.HostMicrophoneAllow, Label.CommonLater)]
    [InlineData(ButtonHighlight.Right, Label.HostMicrophoneAllow, Label.HostMicrophoneWithout)]
    [InlineData(ButtonHighlight.Right, Label.MiniAvatarCreateModalActionOk, Label.MiniAvatarCreateModalActionCancel)]
    [InlineData(ButtonHighlight.None, Label.ClosetAdjusterSliderReset, Label.CommonCancel)]
    public void Both_answers_differ_and_fit_their_buttons_in_every_language(ButtonHighlight highlight, string ok, string cancel)
    {
        using var stage = new DialogStage();
        var faults = new List<string>();
        foreach (var language in Localizer.AvailableLanguageList)
        {
            // Set before the dialog is made, because its texts are looked up in the current
            // language.
            Localizer.Setup(null, language, null);
            var dialog = stage.Factory.MakeConfirmDialog();
            dialog.SetupButton(Localizer.GetString(ok), Localizer.GetString(cancel), highlight);
            TextGraphic[] labels = [.. dialog.Owner.Find("Buttons")!.GetAllBelow<TextGraphic>(inactiveToo: true)];
            // Two answers with the same text would give 1 here and leave the user to guess.
            Assert.Equal(2, labels.Select(label => label.Text).Distinct().Count());
            // Fitting below the length of the text means that letters are cut off. The faults are
            // collected, so one run names all languages and labels that need a shorter text.
            faults.AddRange(labels.Where(label => label.Layout.Fitting < label.Text.Length).Select(label => $"{language}: {label.Text}"));
        }
        Assert.Empty(faults);
    }

    [Fact]
    public void The_checkbox_counts_as_it_is_when_the_dialog_closes()
    {
        using var stage = new DialogStage();
        var dialog = stage.App.Finish(stage.Factory.MakeConfirmWithCheckboxDialogAsync(default));
        var answer = dialog.ShowDialogAsync("消しますか？", "元に戻せません。", "次から聞かない", false, CancellationToken.None);
        stage.App.Seconds(0.5f);
        stage.App.Tap("Checkbox");
        stage.App.Tap("CancelButton");
        // Cancelling gives false, but the tick made before it can still be read from the dialog.
        Assert.Equal((false, true), (stage.App.Finish(answer), dialog.CheckboxValue));
    }

    [Fact]
    public void A_double_tap_opens_one_dialog_and_its_close_action_follows_the_answer()
    {
        using var stage = new DialogStage();
        var steps = new List<string>();
        var first = stage.Factory.MakeConfirmDialog();
        first.CloseAction = () => steps.Add("closed");
        first.ShowDialog("?", () => steps.Add("first"));
        // Comes while the first dialog is open and is dropped, not queued: "second" does not turn
        // up in the steps.
        stage.Factory.MakeConfirmDialog().ShowDialog("?", () => steps.Add("second"));
        // Unlike the call above, this one waits until the first dialog has gone and then gives a
        // new one.
        var next = stage.Factory.MakeConfirmDialogAsync(default);
        stage.App.Seconds(0.5f);
        Assert.False(next.IsCompleted);
        stage.App.Tap("OkButton");
        stage.App.Finish(next);
        // The action for the answer runs before CloseAction, so code that cleans up on closing can
        // rely on the answer having been handled.
        Assert.Equal(["first", "closed"], steps);
        Assert.True(ScreenTouchBlock.IsAnyOpen); // by the new dialog, which is not shown yet
    }

    [Fact]
    public void A_result_dialog_hides_the_rest_of_its_canvas_and_later_dialogs_open_there_too()
    {
        using var stage = new DialogStage();
        var canvas = stage.Get<UIManager>().LowCanvas;
        var content = new SceneObject("Content", canvas).Add<CanvasGroup>();
        var result = stage.Factory.MakeResultDialog<NoticeDialog.Factory, NoticeDialog>(canvas);
        // The other content of the canvas is made transparent while the result is shown.
        Assert.Equal(0, content.Alpha);
        // While the result holds the canvas, new dialogs go there as well; elsewhere they could
        // end up behind it.
        Assert.True(stage.Factory.MakeConfirmDialog().Owner.IsBelow(canvas));
        result.NativeDialogClose();
        // Gives the canvas back: its content can be seen again and later dialogs open in their
        // usual place.
        stage.Get<DialogCanvasHolder>().ClearCanvas();
        Assert.Equal(1, content.Alpha);
        Assert.False(stage.Factory.MakeConfirmDialog().Owner.IsBelow(canvas));
    }

    [Fact]
    public void A_touch_cover_forwards_one_tap_and_then_closes()
    {
        using var stage = new DialogStage();
        var clicks = 0;
        var closings = 0;
        var button = App.Assets.Load<ObjectTemplate>("Look/GoButton")!.Create(stage.Get<UIManager>().LowCanvas);
        button.Require<Button>().Clicked.Subscribe(_ => clicks++);
        // Shows two covers in a row, as a repeated call would. One tap must still give one click
        // and one closing, and leave no cover behind.
        for (var i = 0; i < 2; i++)
            stage.Get<TouchCoverFactory>().Make(null, () => closings++).Show();
        stage.App.Frames(2);
        stage.App.Tap(button.Rect.OnScreen().Center);
        stage.App.Frames(2);
        Assert.Equal((1, 1, false), (clicks, closings, stage.Get<UICounter>().ContainsUIName(nameof(TouchCover))));
    }

    [Fact]
    public void A_culling_mask_limits_a_screenshot_to_the_content_layer()
    {
        using var stage = new DialogStage();
        var ui = stage.Get<UIManager>();
        // Green lies on the content layer, and red covers it from the default layer. Red is seen
        // without a mask, and green as soon as the mask leaves out the default layer.
        Fill(LayerValue.ContentUILayer, order: 0, new Color(0, 1, 0));
        Fill(LayerValue.DefaultLayer, order: 1, new Color(1, 0, 0));
        Assert.Equal((255, 0), Seen());
        ui.SetUICullingMaskSettings(new CullingMaskSettings(Layer.ContentUI));
        Assert.Equal((0, 255), Seen());
        ui.ResetUICullingMaskSettings();
        Assert.Equal((255, 0), Seen());

        static void Fill(int layer, int order, Color color)
        {
            var canvas = new SceneObject("Canvas") { Layer = layer };
            canvas.Add<Canvas>().Order = order;
            var image = new SceneObject("Image", canvas);
            image.Add<Image>().Color = color;
            image.Rect.SetAnchorStretch();
        }

        (int Red, int Green) Seen()
        {
            // Runs the app on, so the change of the mask is in the next picture.
            stage.App.Frames();
            var pixels = stage.App.Picture().Pixels;
            // The first two bytes are the red and green of the first pixel, which is enough
            // because both images fill the screen.
            return (pixels[0], pixels[1]);
        }
    }

    [Fact]
    public void A_toast_that_comes_while_the_last_one_fades_stays()
    {
        using var stage = new DialogStage();
        var toast = App.Assets.Load<ObjectTemplate>("Look/Toast")!.Create(stage.Get<UIManager>().MiddleCanvas).Require<Toast>();
        toast.ShowAsync(1, default).Forget();
        // The toast was shown for one second and is fading now.
        stage.App.Seconds(1.1f);
        toast.ShowAsync(1, default).Forget();
        stage.App.Seconds(0.5f);
        // The end of the first fade would come within this half second. It must neither hide the
        // toast nor leave it half transparent.
        Assert.Equal((true, 1), (toast.Owner.Active, toast.Owner.Require<CanvasGroup>().Alpha));
    }

    /// <summary>
    /// Stands for a part of the app that keeps the user busy, from the moment it is added until a
    /// test says otherwise.
    /// </summary>
    private sealed class Match : Component, IKeepsUserBusy
    {
        public bool IsUserBusy { get; set; } = true;
    }

    private sealed class Highlight : Component, IHighlight
    {
        public bool IsLit => true;
    }
}
