using System.Net.Http;
using Tesmira.Features;

namespace Tesmira.Desktop;

/// <summary>Fetches from the servers the stamps or mini avatars that the view has just made, shows them, and saves them in the album.</summary>
internal sealed class StampSheet : HostScreen
{
    /// <summary>If they would have to be narrower to be all in view, the user scrolls.</summary>
    private const float MinCellWidth = 85;
    private const float MaxListHeight = 436;

    private readonly List<ImageTexture> _stamps = [];

    [Authored]
    private readonly TextGraphic _title;

    [Authored]
    private readonly LayoutItem _list;

    /// <summary>The cell that is copied for each stamp.</summary>
    [Authored]
    private readonly TextureImage _stamp;

    [Authored]
    private readonly GridLayout _grid;

    [Authored]
    private readonly Button _saveAllButton;

    private readonly List<SceneObject> _cells = [];
    private string _titleLabel = "";

    public override void Install()
    {
        On(
            "VantorView",
            "Close",
            _ =>
                Host.LaunchOption.Type switch
                {
                    "AvatarStamp" => OpenAsync(Label.HostEntryStamps, "new-stamps"),
                    "MiniAvatar" => OpenAsync(Label.HostEntryMiniAvatar, "new-mini-avatars"),
                    _ => Task.CompletedTask,
                }
        );
        On(_saveAllButton, SaveAllAsync);
    }

    protected override void OnUpdate()
    {
        if (_stamps is [var first, ..])
            FitCells((float)first.Width / first.Height);
    }

    protected override void OnDisable() => Clear();

    /// <summary>Makes the images as large as they can be while all are in view, and the sheet no higher than they need.</summary>
    private void FitCells(float ratio)
    {
        var area = new Vector2(_grid.Owner.Rect.Area.Width, MaxListHeight);
        var width = MinCellWidth;
        var height = MaxListHeight;
        var columns = 0;
        for (var inRow = 1; inRow <= _stamps.Count; inRow++)
        {
            var rows = (_stamps.Count + inRow - 1) / inRow;
            var widest = MathF.Floor(Math.Min(area.X / inRow, area.Y / rows * ratio));
            if (widest <= width)
                continue;
            width = widest;
            height = widest / ratio * rows;
            columns = inRow;
        }
        _list.PreferredHeight = height;
        _grid.Columns = columns;
        _grid.CellSize = new Vector2(width, width / ratio);
    }

    private async Task OpenAsync(string titleLabel, string route)
    {
        var path = $"users/{Host.PumloId}/{route}";
        var moves = Host.NavigationCount;
        var isShown = false;
        try
        {
            var images = await RetryAsync(() => Host.Servers.GetAsync<Image[]>($"{path}?language={Host.Settings.Language}", Lifetime), Lifetime);
            // If the user has gone elsewhere, they see these images with the next ones.
            if (images.Length == 0 || Host.NavigationCount != moves)
                return;
            Show(titleLabel, images);
            isShown = true;
            await Host.Servers.PostAsync($"{path}/shown", new { }, Lifetime);
        }
        catch (HttpRequestException) when (isShown)
        {
            // The servers don't know that the images were shown, so they come again with the next ones.
        }
        catch (HttpRequestException error)
        {
            Host.ShowToast(error);
        }
    }

    private void Show(string titleLabel, Image[] images)
    {
        Clear();
        _titleLabel = titleLabel;
        foreach (var image in images)
        {
            var picture = Join(image.Layers);
            var cell = _stamp.Copy(_stamp.Owner.Parent);
            cell.Texture = picture;
            cell.Owner.Name = image.Name + "Stamp";
            cell.Owner.Active = true;
            On(cell.Owner.Require<Button>(), () => ShowLargeAsync(picture));
            _stamps.Add(picture);
            _cells.Add(cell.Owner);
        }
        _title.Text = Localizer.GetString(titleLabel);
        Show();
    }

    private static ImageTexture Join(byte[][] files)
    {
        var layers = Array.ConvertAll(files, static file => ImageTexture.Decode(file));
        if (layers is [var only])
            return only;
        using var stamp = new Collage(layers[0].Width, layers[0].Height);
        foreach (var layer in layers)
        {
            stamp.DrawStretched(layer);
            layer.Destroy();
        }
        return stamp.Read();
    }

    private async Task ShowLargeAsync(ImageTexture picture)
    {
        if (await Host.Get<PicturePreview>().ShowStampAsync(_titleLabel, picture))
            await TrySaveAsync([picture]);
    }

    private async Task SaveAllAsync()
    {
        if (await TrySaveAsync([.. _stamps]))
            Hide();
    }

    private async Task<bool> TrySaveAsync(ImageTexture[] pictures)
    {
        var name = Album.Dated(_titleLabel);
        foreach (var picture in pictures)
            if (await Album.TrySaveAsync(Album.OfUser.SaveAsync(name, picture.Encode(ImageFormat.Png))) is null)
                return false;
        Album.ShowSavedToast();
        return true;
    }

    private void Clear()
    {
        _cells.ForEach(static cell => cell.Destroy());
        _stamps.ForEach(static stamp => stamp.Destroy());
        _cells.Clear();
        _stamps.Clear();
    }

    /// <param name="Layers">Files, from back to front.</param>
    private sealed record Image(string Name, byte[][] Layers);
}
