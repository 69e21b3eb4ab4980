namespace Tesmira.Core;

/// <summary>The pieces that debug panels are made of. Each is added at the end of a list, a row or a grid, under a name that journeys use.</summary>
public static class DebugControls
{
    private const float ListWidth = 335;
    private const float Gap = 6;

    extension(SceneObject parent)
    {
        public Button AddButton(string name, string label, Action action)
        {
            var button = parent.AddPiece("Button", name).Require<Button>();
            button.Label.Text = label;
            button.Clicked.Subscribe(_ => action()).AddTo(button);
            return button;
        }

        /// <summary>A button whose label is the debug text of its name.</summary>
        public Button AddButton(string key, Action action) => parent.AddButton(key, DebugViewLocalizer.GetString(key), action);

        public PlainText AddText(string name, string text = "")
        {
            var label = parent.AddPiece("Text", name).Require<PlainText>();
            label.Text = text;
            return label;
        }

        public Toggle AddToggle(string name, string label, bool isOn, Action<bool> changed)
        {
            var toggle = parent.AddPiece("Toggle", name).Require<Toggle>();
            toggle.Label.Text = label;
            toggle.IsOn = isOn;
            toggle.Changed.Skip(1).Subscribe(changed).AddTo(toggle);
            return toggle;
        }

        public InputField AddField(string name, string placeholder = "")
        {
            var field = parent.AddPiece("Field", name).Require<InputField>();
            ((TextGraphic)field.Placeholder!).Text = placeholder;
            return field;
        }

        /// <summary>Its children stand side by side and share the width.</summary>
        public SceneObject AddRow(string name = "Row") => parent.AddPiece("Row", name);

        /// <summary>Its children stand below each other.</summary>
        public SceneObject AddColumn(string name) => parent.AddPiece("Column", name);

        public SceneObject AddGrid(int columns, float cellHeight = 44, string name = "Grid")
        {
            var grid = new SceneObject(name, parent).Add<GridLayout>();
            grid.Columns = columns;
            grid.Spacing = new Vector2(Gap);
            grid.CellSize = new Vector2((ListWidth - Gap * (columns - 1)) / columns, cellHeight);
            return grid.Owner;
        }

        /// <summary>An image area of this height, for <see cref="ShowFitted"/>.</summary>
        public TextureImage AddPicture(string name, float height)
        {
            var frame = parent.AddPiece("Picture", name);
            frame.Require<LayoutItem>().PreferredHeight = height;
            return frame.GetBelow<TextureImage>(inactiveToo: true)!;
        }

        public SceneObject AddPiece(string piece, string name)
        {
            var added = App.Assets.Load<ObjectTemplate>($"Tesmira/Prefabs/Debug/{piece}")!.Create(parent);
            added.Name = name;
            return added;
        }
    }

    extension(Component control)
    {
        public TextGraphic Label => control.Owner.GetBelow<TextGraphic>(inactiveToo: true)!;

        /// <summary>In a row, takes this width in place of a share.</summary>
        public void SetWidth(float width)
        {
            var item = control.Owner.Require<LayoutItem>();
            item.PreferredWidth = width;
            item.Grow = 0;
        }
    }

    /// <summary>Shows the texture in its own proportions, or nothing.</summary>
    public static void ShowFitted(this TextureImage image, Texture? texture)
    {
        image.Texture = texture;
        image.Owner.Active = texture != null;
        if (texture != null)
            image.Owner.Require<KeepAspect>().Ratio = (float)texture.Width / texture.Height;
    }

    /// <summary>Marks a button as the chosen one of its kind.</summary>
    public static void SetChosen(this Button button, bool isChosen) => button.Owner.Find("Chosen")!.Active = isChosen;
}
