namespace Tesmira.Core;

public class OpeningPageTests
{
    [Fact]
    public void A_window_whose_first_call_fails_shows_the_reason_and_a_retry_button()
    {
        using var stage = new DialogStage("en");
        var page = App.Assets.Load<ObjectTemplate>("Look/OpeningPage")!.Create(stage.Get<UIManager>().LowCanvas).Require<OpeningPage>();
        // Two failures, then 7: the load needs exactly two taps on the button, and a further call
        // would throw on the empty queue.
        var answers = new Queue<APIResponse<int>>([
            new(ErrorHandler.MakePumloError(ClientErrorCode.NetworkError, "No connection.")),
            new(ErrorHandler.MakePumloError(ClientErrorCode.JsonParseError)),
            new(7),
        ]);

        var load = page.LoadAsync(_ => Task.FromResult(answers.Dequeue()), new ErrorHandler(), CancellationToken.None);
        // No frame has to run first: the answer is an already completed task, so the load gets as
        // far as the error text before LoadAsync returns.
        Assert.Equal("No connection.", page.Owner.Find("Text")!.Require<TextGraphic>().Text);
        stage.App.Frames(2);
        stage.App.Tap("RetryButton");
        stage.App.Frames(2);
        stage.App.Tap("RetryButton");

        Assert.Equal(7, stage.App.Finish(load));
        Assert.False(page.Owner.Active);
    }

    [Fact]
    public void Opening_a_page_again_cancels_its_previous_load()
    {
        using var stage = new DialogStage("en");
        var page = App.Assets.Load<ObjectTemplate>("Look/OpeningPage")!.Create(stage.Get<UIManager>().LowCanvas).Require<OpeningPage>();
        var calls = 0;
        var former = page.LoadAsync(FailAsync, new ErrorHandler(), CancellationToken.None);
        stage.App.Seconds(1);
        page.LoadAsync(FailAsync, new ErrorHandler(), CancellationToken.None).Forget();
        stage.App.Seconds(3);
        // One call per load: the failed one waits for a tap and does not repeat itself, even over
        // several seconds.
        Assert.Equal(2, calls);
        Assert.True(former.IsCanceled);

        async Task<APIResponse<int>> FailAsync(CancellationToken cancel)
        {
            calls++;
            // Makes the failure arrive a frame later, so the load is truly pending when LoadAsync
            // returns.
            await App.Frame.Next(cancel);
            return new(ErrorHandler.MakePumloError(ClientErrorCode.NetworkError, "No connection."));
        }
    }
}
