namespace Engine;

/// <summary>
/// Acts on the running app like its user, through the same path as the window's events, and sees what the user sees.
/// For programs that drive themselves; tests that step the clock use <see cref="TestApp"/>.
/// </summary>
public static class AppDriver
{
    private const int SecondFinger = 1;
    private const float MaxStep = 1 / 30f;
    private const float SecondsBetweenRepeats = 0.1f;
    private const float SecondsOfOverlap = 0.03f;

    private static Vector2 HeldPosition => App.Input.Touches.First(static touch => touch.Id == Input.Mouse).Position;

    /// <summary>The front-most element of this name that is shown and not covered; otherwise throws, and names what hides it.</summary>
    public static SceneObject FindVisible(string elementName) => VisibleElements.Find(elementName, touchable: false);

    /// <summary>The same for an element that a finger would reach and that is not disabled.</summary>
    public static SceneObject FindTouchable(string elementName)
    {
        var element = VisibleElements.Find(elementName, touchable: true);
        return element.GetAbove<Control>() is { CanInteract: false } ? throw new InvalidOperationException($"'{elementName}' is disabled.") : element;
    }

    /// <summary>
    /// Waits until the element has stopped moving and fading, but not for one that never rests. Returns false when it has disappeared. Meanwhile
    /// other threads get time for what the last tap has started, even on a busy machine: no user taps again before that is done.
    /// </summary>
    public static async Task<bool> SettleAsync(string elementName)
    {
        const int stillFrames = 3,
            maxFrames = 60;
        var last = VisibleElements.Appearance(elementName);
        for (int frame = 0, still = 0; last != null && still < stillFrames && frame < maxFrames; frame++)
        {
            await TestApp.YieldToThreadPoolAsync();
            await App.Frame.Next();
            var now = VisibleElements.Appearance(elementName);
            still = now == last ? still + 1 : 0;
            last = now;
        }
        return last != null;
    }

    /// <summary>Whether an element of this name is shown, covered or not.</summary>
    public static bool Shows(string elementName) => VisibleElements.Shows(elementName);

    /// <summary>
    /// Taps the middle of the front-most shown element of this name; throws when a finger would not reach it. False when the tap was lost,
    /// because the element has moved, gone or been disabled under the finger. Then a user taps again.
    /// </summary>
    public static async Task<bool> TapAsync(string elementName)
    {
        // At the end of a frame everything is in its final position, and stays there until the next frame gets the tap.
        await App.Frame.Yield(Stage.EndOfFrame);
        await TapAsync(VisibleElements.MiddleOf(VisibleElements.Find(elementName, touchable: true)));
        return !App.Ui.Pointers.IsClickPending(Input.Mouse);
    }

    /// <summary>Points are render pixels from the lower left, as everywhere.</summary>
    public static async Task TapAsync(Vector2 point)
    {
        App.Input.PointerDown(Input.Mouse, point);
        await App.Frame.Next();
        App.Input.PointerUp(Input.Mouse, point);
        await App.Frame.Next();
    }

    public static async Task DragAsync(Vector2 from, Vector2 to, float seconds)
    {
        App.Input.PointerDown(Input.Mouse, from);
        // The finger moves in the same frame: if it rested during a slow one, it would be a long press.
        App.Input.PointerMove(Input.Mouse, Vector2.Lerp(from, to, Math.Min(1, 2 * Gesture.DragThreshold / Vector2.Distance(from, to))));
        await App.Frame.Next();
        await MoveAsync(to, seconds);
        await LetGoAsync();
    }

    /// <summary>A finger comes down and stays, until <see cref="LetGoAsync"/>.</summary>
    public static async Task HoldAsync(Vector2 point)
    {
        App.Input.PointerDown(Input.Mouse, point);
        await App.Frame.Next();
    }

    /// <summary>Moves the finger that is held down.</summary>
    public static Task MoveAsync(Vector2 to, float seconds)
    {
        var from = HeldPosition;
        return MoveAsync(seconds, done => App.Input.PointerMove(Input.Mouse, Vector2.Lerp(from, to, done)));
    }

    public static async Task LetGoAsync()
    {
        App.Input.PointerUp(Input.Mouse, HeldPosition);
        await App.Frame.Next();
    }

    /// <summary>Two fingers side by side, whose distance changes.</summary>
    public static async Task PinchAsync(Vector2 middle, float from, float to, float seconds)
    {
        App.Input.PointerDown(Input.Mouse, Finger(-from));
        App.Input.PointerDown(SecondFinger, Finger(from));
        await MoveAsync(
            seconds,
            done =>
            {
                var distance = from + (to - from) * done;
                App.Input.PointerMove(Input.Mouse, Finger(-distance));
                App.Input.PointerMove(SecondFinger, Finger(distance));
            }
        );
        App.Input.PointerUp(Input.Mouse, Finger(-to));
        App.Input.PointerUp(SecondFinger, Finger(to));
        await App.Frame.Next();

        Vector2 Finger(float distance) => middle + new Vector2(distance / 2, 0);
    }

    /// <summary>Turns the mouse wheel, upwards for positive notches.</summary>
    public static async Task WheelAsync(Vector2 point, int notches)
    {
        for (var notch = 0; notch < Math.Abs(notches); notch++)
        {
            App.Input.Wheel(point, new(0, Math.Sign(notches)));
            await App.Frame.Next();
        }
    }

    public static async Task TypeAsync(string text)
    {
        App.Input.Type(text);
        await App.Frame.Next();
    }

    /// <summary>Letters that an input method has not finished.</summary>
    public static async Task ComposeAsync(string text)
    {
        App.Input.Compose(text);
        await App.Frame.Next();
    }

    /// <summary>Several keys are pressed together, such as Control and D. The user first sees what has just come by itself.</summary>
    public static async Task PressAsync(params Key[] keys)
    {
        await App.Frame.Until(static () => !App.Ui.IsGuarded);
        foreach (var key in keys)
            App.Input.KeyDown(key);
        await App.Frame.Next();
        foreach (var key in keys)
            App.Input.KeyUp(key);
        await App.Frame.Next();
    }

    /// <summary>Holds down the key of a letter, which a keyboard repeats. It writes, too, if a field has the focus.</summary>
    public static async Task PressAsync(Key letter, float seconds)
    {
        for (var held = 0f; held < seconds; held += SecondsBetweenRepeats)
        {
            App.Input.KeyDown(letter, letter, repeated: held > 0);
            App.Input.Type($"{letter}");
            await App.Frame.Delay(SecondsBetweenRepeats);
        }
        App.Input.KeyUp(letter);
        await App.Frame.Next();
    }

    /// <summary>
    /// Holds down those of the keys W, A, S and D that lead best along this way, which has a length of 1; for zero, none. With Shift, avatars walk.
    /// </summary>
    public static async Task SteerAsync(Vector2 way, bool holdsShift = false)
    {
        // Each key leads to its side, and together with a neighbour in between.
        const float share = 0.38f;
        Hold(Key.W, way.Y > share);
        Hold(Key.A, way.X < -share);
        Hold(Key.S, way.Y < -share);
        Hold(Key.D, way.X > share);
        Hold(Key.Shift, holdsShift);
        await App.Frame.Next();

        static void Hold(Key key, bool isDown)
        {
            if (isDown == App.Input.IsHeld(key))
                return;
            if (isDown)
                App.Input.KeyDown(key);
            else
                App.Input.KeyUp(key);
        }
    }

    /// <summary>Writes as a fast typist does, who presses each key before the last one is up.</summary>
    public static async Task PressOverlappingAsync(string letters)
    {
        var keys = letters.Select(static letter => Enum.Parse<Key>($"{letter}", ignoreCase: true)).ToArray();
        foreach (var (index, key) in keys.Index())
        {
            App.Input.KeyDown(key);
            App.Input.Type($"{letters[index]}");
            await App.Frame.Delay(SecondsOfOverlap);
            if (index > 0)
                App.Input.KeyUp(keys[index - 1]);
            await App.Frame.Delay(SecondsBetweenRepeats);
        }
        App.Input.KeyUp(keys[^1]);
        await App.Frame.Next();
    }

    /// <summary>The finished image of this frame, as the user sees it.</summary>
    public static async Task<ImageTexture> PictureAsync()
    {
        await App.Frame.Yield(Stage.EndOfFrame);
        var picture = CopyWindow(AppHost.Current.Graphics);
        // Drawing is done, so other apps needn't wait until the image is encoded and saved too.
        DrawingTurn.End();
        return picture;
    }

    /// <summary>The picture, with the world that a very wide window shows beside it.</summary>
    private static ImageTexture CopyWindow(Graphics graphics)
    {
        var middle = graphics.Picture;
        var around = graphics.Surround.Picture;
        if (around == null)
            return ImageTexture.CopyOf(middle);
        var window = ImageTexture.CopyOf(around);
        var left = (around.Width - middle.Width) / 2;
        var bottom = (around.Height - middle.Height) / 2;
        window.ReadFrom(middle, new Rect(0, 0, middle.Width, middle.Height), left, bottom);
        return window;
    }

    private static async Task MoveAsync(float seconds, Action<float> move)
    {
        // A slow frame must not turn a drag into a jump.
        for (var elapsed = 0f; elapsed < seconds; elapsed += Math.Min(App.Time.UnscaledDelta, MaxStep))
        {
            await App.Frame.Next();
            move(Math.Min(1, elapsed / seconds));
        }
        move(1);
        await App.Frame.Next();
    }
}
