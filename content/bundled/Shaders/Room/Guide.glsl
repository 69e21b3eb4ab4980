//! shader "Room/Guide"
//! color _color 0.5 0.5 0.5 0.4
//! pass Surface blend=alpha depth=test

//! fragment
void main()
{
    Finish(_color);
}
