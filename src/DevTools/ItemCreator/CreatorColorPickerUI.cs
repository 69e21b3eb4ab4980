/*
 * Opens a colour picker under a parent and reports the choice through callbacks. The reactive
 * colour is the one state that sliders, code field and swatch share: Mix fills it from the
 * sliders, Take from the typed code, and each updates the other control without notice so that the
 * two don't trigger each other in a loop. Both buttons end in Close, which reports a last colour
 * and then calls closed.
 */
namespace Tesmira.DevTools;

/// <summary>Picks one colour, by hue, saturation and value or by its code.</summary>
internal static class CreatorColorPickerUI
{
    /// <summary>
    /// Each channel is clamped and rounded to a byte, so the code always has seven characters: a
    /// channel of 0.5 gives 127.5, then 128, then "80".
    /// </summary>
    public static string HexOf(Color color) => $"#{Byte(color.R):X2}{Byte(color.G):X2}{Byte(color.B):X2}";

    /// <param name="changed">Called with each colour that stays for a moment, and with the final one; after Cancel, with the original one.</param>
    public static void Open(SceneObject parent, Color origin, Action<Color> changed, Action closed)
    {
        var picker = parent.AddColumn("ColorPicker");
        var color = new ReactiveProperty<Color>(origin);
        var top = picker.AddRow();
        var swatch = top.AddPiece("Swatch", "Picked").Require<Image>();
        var code = top.AddField("ColorCode");
        code.SetWidth(88);
        top.AddButton("PickerCancelButton", "キャンセル", () => Close(origin));
        top.AddButton("PickerOkButton", "OK", () => Close(color.Value));
        Slider[] sliders = [AddSlider("H"), AddSlider("S"), AddSlider("V")];
        Take(origin);
        code.SetWithoutNotice(HexOf(origin));
        // While the code is incomplete, such as "#12F", the current colour is kept and the field
        // is left alone, so typing isn't disturbed.
        code.Changed.Subscribe(text => Take(text.Length == 7 && Color.TryParse(text, out var typed) ? typed : color.Value)).AddTo(picker);
        sliders.Select(static slider => slider.Changed.Skip(1)).Merge().Subscribe(_ => Mix()).AddTo(picker);
        color.Subscribe(now => swatch.Color = now).AddTo(picker);
        // Skips the colour that the property holds at the start. The check of Active drops a
        // colour that is still waiting when the picker closes.
        color.Skip(1).Debounce(CreatorSlider.DebounceTime).Where(_ => picker.Active).Subscribe(changed).AddTo(picker);

        Slider AddSlider(string name)
        {
            var row = picker.AddRow();
            row.AddText("Title", name).SetWidth(16);
            return row.AddPiece("Slider", name).Require<Slider>();
        }

        void Mix()
        {
            var newColor = Color.FromHsv(sliders[0].Value, sliders[1].Value, sliders[2].Value);
            color.Value = newColor;
            // With notice, the code would come back through Take, and its rounding to bytes could
            // shift the sliders during a drag.
            code.SetWithoutNotice(HexOf(newColor));
        }

        void Take(Color newColor)
        {
            color.Value = newColor;
            var (hue, saturation, value) = newColor.ToHsv();
            foreach (var (slider, part) in sliders.Zip([hue, saturation, value]))
                slider.SetWithoutNotice(part);
        }

        void Close(Color finalColor)
        {
            // Comes before the final report, so that no delayed colour can follow it and undo a
            // Cancel.
            picker.Active = false;
            picker.Destroy();
            changed(finalColor);
            closed();
        }
    }

    private static int Byte(float channel) => (int)MathF.Round(Math.Clamp(channel, 0, 1) * 255);
}
