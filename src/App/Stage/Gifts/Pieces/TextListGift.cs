namespace Tesmira.Features;

/// <summary>Shows one entry of lists on the content server. The owner's device picks a random index, which is used for all lists.</summary>
public abstract class TextListGift : GiftBehaviour
{
    [Authored]
    private readonly List<Board> _boards = [];

    [Inject]
    private readonly GiftTextRepository _repository;

    protected abstract Task<List<string>> FetchAsync(GiftTextRepository repository, string fileName);

    protected override bool SetUp()
    {
        if (!Gift.IsViewer && Status < 0)
            Fill();
        return true;
    }

    public override void SyncStatus(int status)
    {
        if (Status >= 0 || status < 0)
            return;
        Status = status;
        Fill();
    }

    private void Fill() => Task.WhenAll(_boards.Select(FillAsync)).Forget();

    private async Task FillAsync(Board board)
    {
        var list = !board.UseDefault && await FetchAsync(_repository, board.FileName) is [_, ..] fetched ? fetched : board.DefaultTextList;
        if (Status < 0 && list.Count > 0)
            Status = App.Random.Range(0, list.Count);
        var entry = list.ElementAtOrDefault(Status);
        if (entry is null)
            return;
        await Phrases.PrepareAsync().WaitAsync(Lifetime);
        board.Text.Text = entry.InOwnLanguage();
    }

    public sealed class Board
    {
        [Authored]
        public TextGraphic Text { get; set; }

        [Authored]
        public string FileName { get; set; } = "";

        [Authored]
        public bool UseDefault { get; set; }

        /// <summary>Also used when the list cannot be loaded.</summary>
        [Authored]
        public List<string> DefaultTextList { get; set; } = [];
    }
}

/// <summary>A question for the owner to talk about.</summary>
public sealed class QuestionBoardGift : TextListGift
{
    public override GiftAttribute? Attribute => GiftAttribute.QuestionBoard;

    protected override Task<List<string>> FetchAsync(GiftTextRepository repository, string fileName) => repository.GetQuestionsAsync(Lifetime);
}

/// <summary>Entries that belong together, such as a riddle and its answer.</summary>
public sealed class RiddleGift : TextListGift
{
    public override GiftAttribute? Attribute => GiftAttribute.Riddle;

    protected override Task<List<string>> FetchAsync(GiftTextRepository repository, string fileName) =>
        repository.GetRiddlesAsync(fileName, Lifetime);
}
