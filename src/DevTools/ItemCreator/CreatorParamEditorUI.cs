/*
 * Builds the form for one item and writes each input straight into that item, so there is no
 * separate step to apply changes. Selecting a colour variation remakes the parameter rows, because
 * each row shows the value for the current colour index. Sliders and colour swatches save through
 * a write action, which sets the parameter, redraws the lock and emits OnChangeParam. Listeners
 * use the two observables to refresh what they show of the item.
 */
using System.Globalization;
using static Tesmira.Avatars.AvatarCreatorVariantParam;

namespace Tesmira.DevTools;

/// <summary>Edits an item in place: its name, its colour variations, and the parameters of the selected variation.</summary>
public sealed class CreatorParamEditorUI
{
    /// <summary>
    /// Gives the order of the rows from top to bottom. A name for which the item has no parameter
    /// gets no row, and a parameter missing from this list isn't shown.
    /// </summary>
    private static readonly string[] RowOrder =
        "MainTex Texture1 Color1 Color2 Color3 Color4 Color5 Color6 Color7 Width1 Height1 X1 Y1 Rotate1 Texture2 Width2 Height2 X2 Y2 Rotate2 TilingX TilingY Texture3".Split(
            ' '
        );

    private readonly Subject<int> _changeParam = new();
    private readonly Subject<int> _changeColorIndex = new();
    /// <summary>
    /// Sliders of the current rows by parameter type, each with its write action, so that a linked
    /// slider can set its partner. RemakeRows must clear it along with the rows, or links would
    /// lead to destroyed sliders.
    /// </summary>
    private readonly Dictionary<string, (CreatorSlider Slider, Action<string> Write)> _sliders = [];
    private readonly (DialogFactory Dialogs, NetworkImageFileCacheService Images, IConfiguration Configuration) _services;
    private readonly PartsSet _item;
    private readonly CancellationToken _closed;
    private readonly SceneObject _form;
    private readonly SceneObject _rows;
    private readonly CreatorClosetColorsUI _closetColors;

    /// <summary>Counted from 1.</summary>
    private int _colorIndex = 1;

    public CreatorParamEditorUI(
        SceneObject parent,
        PartsSet item,
        CancellationToken closed,
        DialogFactory dialogs,
        NetworkImageFileCacheService images,
        IConfiguration configuration
    )
    {
        _item = item;
        _closed = closed;
        _services = (dialogs, images, configuration);
        _form = parent.AddColumn("ParamEditor");
        var name = _form.AddField("ItemNameInput", "アイテム名");
        name.Text = item.InternalName;
        name.Changed.Subscribe(text => item.InternalName = text).AddTo(name);
        _closetColors = new CreatorClosetColorsUI(
            _form,
            SelectColor,
            EditClosetColor,
            index => ChangeColors(() => item.DeleteColorIndex(index)),
            () => ChangeColors(item.AddColorIndex)
        );
        _closetColors.Show(item.ClosetColors);
        _rows = _form.AddColumn("Params");
        RemakeRows();
        // The item is edited in place, so its state at opening is kept as text for comparison.
        // Changing a value and then changing it back counts as no edit.
        var saved = Describe();
        // The report of unsaved edits ends when the editor's token is cancelled.
        closed.Register(App.UnsavedWork.ReportEdits(() => Describe() != saved).Dispose);

        string Describe() => ServerJson.Write<object[]>([item.InternalName, item.ClosetColors, item.VariantParams]);
    }

    /// <summary>Emits the selected variation after each change.</summary>
    public Observable<int> OnChangeParam => _changeParam;
    public Observable<int> OnChangeColorIndex => _changeColorIndex;

    private void SelectColor(int index)
    {
        // Must be set before the rows are remade, since they read their values with it.
        _colorIndex = index;
        RemakeRows();
        _changeColorIndex.OnNext(index);
    }

    /// <summary>
    /// Used for adding and deleting. Either can change what an index refers to, so the circles are
    /// drawn anew and the selection returns to the first colour, with rows and listeners informed
    /// through SelectColor.
    /// </summary>
    private void ChangeColors(Action change)
    {
        change();
        _closetColors.Show(_item.ClosetColors);
        SelectColor(1);
    }

    private void EditClosetColor(int index)
    {
        // A colour code that can't be read opens the picker on white.
        Pick(Color.TryParse(_item.ClosetColors[index - 1], out var color) ? color : Color.White, Take);

        void Take(Color picked)
        {
            var code = CreatorColorPickerUI.HexOf(picked);
            _item.ClosetColors[index - 1] = code;
            _closetColors.SetColor(index, code);
        }
    }

    /// <summary>The picker takes the place of the form.</summary>
    private void Pick(Color color, Action<Color> changed)
    {
        // The form is only hidden, so its rows and their subscriptions survive until the picker
        // closes and shows it again.
        _form.Active = false;
        CreatorColorPickerUI.Open(_form.Parent!, color, changed, closed: () => _form.Active = true);
    }

    private void RemakeRows()
    {
        _rows.DestroyChildren();
        _sliders.Clear();
        foreach (var param in RowOrder.Select(_item.GetParam).OfType<AvatarCreatorVariantParam>())
        {
            var row = _rows.AddRow(param.Type + "Row");
            row.AddText("Title", TypeToDescription[param.Type]).SetWidth(64);
            if (param.GetValueType() == AvatarCreatorVariantParam.ValueType.URL)
                AddTextureAsync(row, param).Forget();
            else
            {
                // The write action is needed before the lock exists, because the lock is added
                // last in the row. The lambda captures the variable, not its present value, so it
                // calls the real action once that is assigned below.
                var drawLock = () => { };
                Action<string> write = value =>
                {
                    // The number of colours goes along because a parameter can hold either one
                    // shared value or one for each variation.
                    param.SetValue(value, _colorIndex, _item.ClosetColors.Count);
                    drawLock();
                    _changeParam.OnNext(_colorIndex);
                };
                if (param.GetValueType() == AvatarCreatorVariantParam.ValueType.Number)
                    AddSlider(row, param, write);
                else
                    AddColor(row, param, write);
                drawLock = AddLock(row, param);
            }
        }
    }

    private async Task AddTextureAsync(SceneObject row, AvatarCreatorVariantParam param)
    {
        var url = param.GetImageUrl(_colorIndex, _services.Configuration);
        row.AddText("Url", url == "" ? "指定なし" : Path.GetFileName(url));
        if (url == "")
            return;
        var image = row.AddPicture("Picture", 44);
        image.Owner.Parent!.Require<LayoutItem>().SetWidth(44);
        // The download is tied to the row, so remaking the rows also cancels the wait for a
        // picture that is no longer needed.
        var texture = await _services.Images.GetTextureAsync(url, row.Lifetime);
        image.ShowFitted(texture);
        GachaImageFetcher.SetOwnedTexture(texture, image);
    }

    private void AddSlider(SceneObject row, AvatarCreatorVariantParam param, Action<string> write)
    {
        var slider = new CreatorSlider(row, param.Type, param.GetValue(_colorIndex));
        _sliders[param.Type] = (slider, write);
        slider.Debounced.Subscribe(Change).AddTo(row);

        void Change(int value)
        {
            var text = value.ToString(CultureInfo.InvariantCulture);
            // Only width sliders own a link button, so a moved height finds the link on its
            // partner. If one of a linked pair is set to 40, the other shows 40 and is written as
            // well, which emits OnChangeParam twice.
            if (_sliders.TryGetValue(LockPairDic.GetValueOrDefault(param.Type, ""), out var pair) && (slider.IsLinked || pair.Slider.IsLinked))
            {
                // Show doesn't notify, so the partner's own Change isn't triggered and the value
                // can't bounce back.
                pair.Slider.Show(value);
                pair.Write(text);
            }
            write(text);
        }
    }

    private void AddColor(SceneObject row, AvatarCreatorVariantParam param, Action<string> write)
    {
        var swatch = row.AddPiece("Swatch", param.Type).Require<Image>();
        swatch.Color = param.GetColorValue(_colorIndex);
        // The colour is read at the click, so the picker opens on the last one chosen, not on the
        // one from when the row was made.
        swatch.Owner.Require<Button>().Clicked.Subscribe(_ => Pick(swatch.Color, Take)).AddTo(row);

        void Take(Color color)
        {
            swatch.Color = color;
            write(CreatorColorPickerUI.HexOf(color));
        }
    }

    /// <summary>Locked, a parameter has one value for all variations.</summary>
    /// <returns>An action that updates the lock's icon.</returns>
    private Action AddLock(SceneObject row, AvatarCreatorVariantParam param)
    {
        // The icon is the reverse of IsMultiParam: closed for one shared value, open for a value
        // per variation.
        var toggle = new CreatorLock(row, "Lock", param.Type + "Lock", !param.IsMultiParam);
        toggle.Clicked.Subscribe(_ => AskAsync().Forget()).AddTo(row);
        return () => toggle.IsOn = !param.IsMultiParam;

        async Task AskAsync()
        {
            var question = param.IsMultiParam
                ? "ロックすると、各カラバリで同じ値が適用されます。また、すでに個別で設定されている値が消えます。ロックしますか?"
                : "ロックを解除すると、各カラバリでそれぞれ違う値を設定できるようになります。解除しますか?";
            // Declining leaves parameter and icon as they were, since both change only after this
            // answer.
            if (!await _services.Dialogs.AskAsync(question, _closed))
                return;
            param.ChangeMultiParam(!param.IsMultiParam, _colorIndex, _item.ClosetColors.Count);
            toggle.IsOn = !param.IsMultiParam;
            // Switching the lock doesn't pass through the write action, so listeners must be told
            // here.
            _changeParam.OnNext(_colorIndex);
        }
    }
}
